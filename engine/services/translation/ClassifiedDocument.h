#pragma once

#include "sembra/TextDocument.h"
#include "services/translation/TargetStructureUpdate.h"

// A stretch of a translated document: a sentence with its translation, or the gap between two of them.
struct CParallelFragment {
	struct CPlace {
		int Offset = 0;
		int Sentence = 0; // how many sentences begin before it
	};
	using CPlaces = std::array<CPlace, 2>; // on both sides
	enum class TState {
		Unchanged,
		Rewritten, // by the user, while the source stayed
		Changed
	};

	CPlaces Begin;
	CPlaces End;
	int Tree = 0; // the number of its block tree
	bool IsSentence = false;
	TState State = TState::Unchanged;
};

// A document and its translation, both of which may have been edited. A sentence and its translation have the same
// attribute, which remembers the texts that they had. So the document falls into sentences that still stand where they
// stood, whichever side has changed, and the gaps between them.
class CClassifiedDocument {
public:
	explicit CClassifiedDocument(const Text::IParallelDocument& pair);

	const CPtr<Text::ITextDocument> Documents[2];
	CArray<CParallelFragment> Fragments; // all of both texts; every block tree begins and ends with a gap

	CUnicodeString GetText(Text::TDocumentSide side, const CParallelFragment& fragment) const;
	CParallelPosition GetPosition(const CParallelFragment::CPlaces& places) const; // without blocks
	// With the blocks there.
	CParallelPosition GetBegin(int fragment) const;
	CParallelPosition GetEnd(int fragment) const;
	// Calls action(attribute) for each sentence of the source.
	template <class TAction>
	void ForEachSentence(const CParallelFragment& fragment, TAction action) const
	{
		for (const CSentence& sentence : getSentences(Text::DS_Source, fragment))
			action(*sentence.Link);
	}
	// A sentence was edited, or has come.
	bool HasChangedSourceText(const CParallelFragment& gap) const;
	// What the user has written in a gap, with its source: sentence by sentence, or the whole gap where nobody can
	// tell.
	CArray<CParallelFragment> FindEdits(const CParallelFragment& gap) const;

private:
	using CPlace = CParallelFragment::CPlace;
	using CPlaces = CParallelFragment::CPlaces;
	using TState = CParallelFragment::TState;
	struct CSentence {
		int Begin;
		int End;
		const TextAttributes::ISentenceInText* Link;
		bool IsTouched;   // since it was translated
		int Partner = -1; // its number on the other side
	};

	struct CTree {
		CPtr<Text::IBlock> Source;
		CPtr<Text::IBlock> Target; // none for a new note
	};

	CArray<CSentence> sentences[2];
	CArray<CTree> trees; // in the order of the source

	void collectSentences();
	void collectTrees();
	std::span<const CSentence> getSentences(Text::TDocumentSide side, const CParallelFragment& fragment) const;
	CUnicodeString getText(Text::TDocumentSide side, int begin, int end) const;
	CUnicodeString getTextBetweenSentences(Text::TDocumentSide side, const CParallelFragment& gap) const;
	CParallelPosition getPositionInBlocks(const CPlaces& places, int characterDistance) const;
	CParallelPosition getEndOfTree(const CParallelFragment& gap, const CPlaces& places) const;

	void FindSentencePairs(int tree);
	CParallelFragment makeSentence(int sentence, int translation) const;
	bool isPair(const CSentence& sentence, const CSentence& translation) const;
	TState classifySentence(const CSentence& sentence, const CSentence& translation) const;
	bool HasMarkedWordLink(const CSentence& sentence) const;
	TState ClassifyGap(const CParallelFragment& gap) const;
	bool hasTypedText(const CParallelFragment& gap) const;
};
