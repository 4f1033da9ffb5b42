#pragma once

#include "semantics/structure/SemanticStructure.h"

#include <optional>

// The sentences that were analysed before, so that a later one can refer to them. They are known by their positions in
// the text, and one of them is the current one: it and those before it are the left context proper.
//
// All that it keeps is made under the default memory manager, whichever is current. A copy is a snapshot for trying
// out further sentences. It shares the entries, so one on a sentence's heap must be destroyed before that is dropped.
class CLeftContext {
public:
	struct CInterval {
		int Begin;
		int End;

		bool operator==(const CInterval&) const = default;
	};

	struct CTranslatedSentenceData : CThreadObject<CTranslatedSentenceData> {
		int Position = 0;
		// Both are missing for a sentence that wasn't analysed. The target is empty until it is translated.
		std::unique_ptr<CSemanticStructure> SourceStructure;
		std::unique_ptr<CSemanticStructure> TargetStructure;
		CConstituentSet Constituents;                     // of the source
		CArray<const CConstituent*> AntecedentCandidates; // those with words, from right to left
		CConstituentIdMap TargetConstituents;
		// What its logical positions cover in the text: the gaps around its words, where omitted ones would stand.
		CArray<CInterval> WordIntervals;
	};

	static constexpr int NoSentence = -1;
	static constexpr int ReferredSentenceCount = 11; // nobody looks farther back

	CLeftContext() = default;
	CLeftContext(const CLeftContext&) = default;
	CLeftContext& operator=(const CLeftContext&) = default;
	// The other one takes over the state of this one, the current sentence included.
	void CopyEntriesTo(CLeftContext& other) const { other = *this; }
	void ClearEntries();

	// ==== Changing. A new sentence replaces one at the same position, and becomes the current one.

	// Keeps a copy. The root needs its text info.
	void AddSentence(const CSemanticStructure& structure);
	void AddEmptySentence(int position);
	// It must have been made under the default manager.
	void InsertEntry(CPtr<CTranslatedSentenceData> entry);
	// For a range that is to be analysed again.
	void RemoveRange(int begin, int end);
	// All that begin before the position but the last few sentences of the text, to which later ones may refer.
	void ForgetSentencesBefore(int position);
	void RemoveReferencesTo(const CTranslatedSentenceData& entry);
	// The last sentence that begins before the position becomes the current one.
	void SetCurrentPosition(int position) { current = findFirstBefore(position); }

	// The kept copy of the sentence takes over what semantic analysis found out. And its pronouns tell about the words
	// of earlier sentences that they refer to: after "The doctor came. She sat down." the doctor is a woman.
	void ApplySemanticAnalysis(const CSemanticStructure& structure);
	// Keeps a copy of the translation of a sentence, which may be missing: there was no way to say it.
	void SetTranslation(int position, const CSemanticStructure* translation);

	// ==== The left context proper; its sentences are counted from the nearest

	int GetPrecedingCount() const { return GetEntryCount() - current; }
	const CTranslatedSentenceData& GetPreceding(int sentence) const { return GetEntry(current + sentence); }
	std::span<const CConstituent* const> GetAntecedentCandidates(int sentence) const
	{
		return GetPreceding(sentence).AntecedentCandidates;
	}

	// ==== All entries, the last of the text first

	int GetEntryCount() const { return static_cast<int>(entries.size()); }
	CTranslatedSentenceData& GetEntry(int index) const;
	int FindSentence(int position) const;
	// In the latest sentence that has one; may be missing.
	const CConstituent* FindTargetConstituent(std::int32_t id) const;
	// Around the position, in the last sentence that begins before it, or else in the first one.
	std::optional<CInterval> FindWordInterval(int position) const;

private:
	CArray<CPtr<CTranslatedSentenceData>> entries;
	int current = 0; // the number of entries if there is none

	int findFirstBefore(int position) const;
	void removeEntries(int first, int end);
};
