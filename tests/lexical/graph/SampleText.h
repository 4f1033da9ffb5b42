/*
 * Supplies the lexical graph tests with a small dictionary, analysed texts and archive helpers.
 * CSampleText compiles its grammar once on construction; Read then splits a text into segments
 * with fixed, artificial attributes, and Build makes a graph from that structure, which Log can
 * print. The templates below it store objects to a blob, load them back, and feed cut or altered
 * blobs to a loader.
 */
#pragma once

#include "base/ObjectRegistry.h"
#include "lexical/graph/LexicalGLDImpl.h"
#include "lexical/graph/LexicalStructure.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"

#include <random>
#include <regex>

// A language of two words, "cat" and "sleep", and what a lexical analysis might find in its texts: segments that have
// everything, two ways to read words of more than five letters, and a sentence of its own in parentheses.
class CSampleText {
public:
	// Position of the first character. A position in a structure or graph is the index in the text
	// plus 100, and the tests write such positions as plain numbers.
	static constexpr int Begin = 100;

	CSampleText()
	{
		DictionaryWriter::CDictionary& description = grammar.Description;
		description.Header.PartOfSpeechCategory = grammar.Category(u"PartOfSpeech");
		// Read looks its signs up in the same order, which gives them the bits 1, 2 and 4; both
		// places must change together.
		for (const std::u16string form : {u",", u"(", u")"})
			description.Punctuators.Add({.Name = u"Sign" + form, .Forms = {form}});
		DictionaryWriter::CClassDescription& thing = description.Classes.Add({.Name = u"THING"});
		// Every lexeme gets a lexical class of its own, because addWord takes the first variant of
		// each lexeme it finds.
		const auto addLexeme = [&](std::u16string lemma, std::u16string_view partOfSpeech) {
			auto& meaning = description.Classes.Add({.Name = lemma + u":THING",
			                                         .Parent = &thing,
			                                         .Type = DictionaryWriter::CClassDescription::TType::Lexical});
			description.Lexemes.Add(
				{.Lemma = lemma, .Grammemes = {grammar.Grammeme(partOfSpeech)}, .LexicalVariants = {&meaning}});
		};
		addLexeme(u"cat", u"Noun");
		addLexeme(u"sleep", u"Verb");
		// A second lexeme with the same lemma, so that looking up "sleep" finds more than one.
		addLexeme(u"sleep", u"Noun");
		// The brackets are found by the names given to the punctuators above.
		description.BracketedConstructions.Add(
			{.Name = u"Parenthesis", .Content = u"Word+", .LeftBracket = u"Sign(", .RightBracket = u"Sign)"});
		grammar.Compile();
	}

	const CSemanticDictionary& Dictionary() const { return *grammar.Dictionary(); }

	std::unique_ptr<CLexicalStructure> Read(std::u16string_view text) const
	{
		CEngineTextWithFormatting formatted(text);
		// These ranges are indices in the text, not positions from 100, and are the same for any
		// text.
		formatted.MarkedForTransliteration = {{1, 4}};
		formatted.MarkedToNotTranslate = {{2, 3}, {5, 9}};
		auto structure = std::make_unique<CLexicalStructure>(Begin, std::move(formatted), 1033);
		// Everything from "a" upwards counts as a letter. The bounds check lets the loop below run
		// up to the end of the text.
		const auto isLetter = [&](std::size_t index) { return index < text.size() && text[index] >= u'a'; };
		// Only the latest opening parenthesis is remembered, so a text must not nest them.
		std::size_t bracket = 0;
		for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
			// Letters are gathered into one word, while any other character is a segment by
			// itself: three blanks give three Space segments.
			for (end = begin + 1; isLetter(begin) && isLetter(end);)
				++end;
			const auto add = [&](TLexicalSegmentKind kind, std::size_t from, std::size_t to) {
				return addSegment(*structure, kind, static_cast<int>(from), static_cast<int>(to));
			};
			using enum TLexicalSegmentKind;
			if (isLetter(begin)) {
				addWord(*add(Word, begin, end));
				// "catsleep" with eight letters is added whole and again as "cat" and "sleep",
				// always cut after the third letter. "sleep" has just five and stays whole.
				if (end - begin > 5) {
					addWord(*add(Word, begin, begin + 3))->LeftCompositePart = true;
					addWord(*add(Word, begin + 3, end))->RightCompositePart = true;
				}
			} else if (text[begin] == u' ') {
				add(Space, begin, end);
			} else {
				// The shift needs a sign that was found, so texts may hold only lowercase letters,
				// blanks and these three signs.
				const auto sign = std::u16string_view(u",()").find(text[begin]);
				add(Punctuator, begin, end)->Punctuators = 1u << sign;
				// The entry belongs to the position after the comma: a comma at 103 is recorded at
				// 104.
				if (text[begin] == u',')
					structure->OmittedCommas[Begin + static_cast<int>(end)] = CQuality(-7);
				if (text[begin] == u'(')
					bracket = begin;
				if (text[begin] == u')')
					addPhrase(*add(BracketedPhrase, bracket, end));
			}
		}
		return structure;
	}

	CLexicalGLDBuildParams Params(const CLexicalStructure& structure) const
	{
		return {.Structure = structure, .Dictionary = &Dictionary(), .ExportGrammemes = true};
	}
	// The default range reaches beyond both ends of a text and so takes all of it.
	CPtr<CLexicalGLDImpl> Build(const CLexicalStructure& structure, int begin = 0, int end = INT32_MAX) const
	{
		return CLexicalGLDImpl::BuildFromLexicalStructure(Params(structure), begin, end, AllSegmentTypesMask);
	}

	// Everything that a graph says, but for what it denies.
	std::string Log(const ILexicalGLD& graph) const
	{
		const std::string text = WriteToLog([&](CXmlLog& log) { graph.WriteToXml(log, {&Dictionary()}); }).Summary();
		// Drops entries such as "name=no; ", which keeps expected logs short and free of flags
		// that do not apply.
		static const std::regex denied("\\w+=no(; )?");
		return std::regex_replace(text, denied, "");
	}

private:
	CSmallGrammar grammar;

	// Takes indices in the text and turns them into positions. The structure owns the segment; the
	// returned pointer is only for filling in further attributes.
	static CLexicalSegment* addSegment(CLexicalStructure& structure, TLexicalSegmentKind kind, int begin, int end)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, Begin + begin, Begin + end);
		segment->Text = structure.GetText(segment->Begin, segment->End);
		// Differs by place: a segment at index 5 gets -5, and segments that start together share
		// the value.
		segment->NGrammQuality = CQuality(-begin);
		CLexicalSegment* const added = segment.get();
		structure.AddSegment(std::move(segment));
		return added;
	}
	CLexicalSegment* addWord(CLexicalSegment& word) const
	{
		word.Lemma = word.Text;
		word.MorphologyLemmas = {word.Lemma, u"other"};
		// Swapped on purpose, so that an index never equals its own place in the list.
		word.MorphoLemmaIndices = {1, 0};
		word.CaseTypes = {Morphology::WCT_Proper, Morphology::WCT_Lower};
		word.GrammarValueSets = {grammar.Set(grammar.Noun(), u"Singular Dative Genitive"),
		                         grammar.Set(grammar.Noun(), u"Plural")};
		word.GrammarValueNGrammQualities.push_back({{}, CQuality(-1024)});
		// Refers to the second of the grammar value sets above, the plural.
		word.GrammarValueNGrammQualities.back().GrammarValueSets.Add(1);
		Dictionary().FindLexemesByText(word.Lemma, word.Lexemes);
		// Keeps qualities and classes parallel to the lexemes: "sleep" gets two of each, and an
		// unknown word such as "xyz" gets none.
		for (const CLexeme* const lexeme : word.Lexemes) {
			word.LexemeQualities.push_back(CQuality(-512));
			word.LexicalClasses.push_back({Dictionary().GetClass(lexeme->GetLexicalVariants()[0]), CQuality(-256)});
		}
		return &word;
	}
	void addPhrase(CLexicalSegment& phrase) const
	{
		// Leaves the parentheses out of the inner range: a phrase at 105-115 has its content at
		// 106-114.
		++phrase.InternalBegin;
		--phrase.InternalEnd;
		phrase.IsMainSentence = true;
		phrase.BracketedConstructions = {Dictionary().BracketedConstructions()[0]};
		phrase.BracketedConstructionsCapitalization = {SembraEngine::TC_FirstCap};
	}
};

template <class TStore>
CPtr<CMemoryBlob> StoreInArchive(TStore store)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	store(archive);
	// Closed before the blob is taken, so that the blob holds everything that was written.
	archive.Close();
	return file.Blob();
}

template <class TLoad>
auto LoadFromArchive(const CPtr<CMemoryBlob>& blob, TLoad load)
{
	CMemoryBlobFile file(blob);
	CArchive archive(file, TArchiveDirection::Loading);
	return load(archive);
}

// The class name must be that of the graph that was stored, since the empty object it creates
// reads the archive itself.
inline CPtr<ILexicalGLD> LoadGraph(const CPtr<CMemoryBlob>& blob, std::u16string_view className)
{
	return LoadFromArchive(blob, [className](CArchive& archive) {
		const auto graph = CreateObject<ILexicalGLD>(className);
		graph->Serialize(archive);
		return graph;
	});
}

// Archives cut short are refused, and those with wrong bytes are refused or give something that use(archive) can work
// with.
template <class TUse>
void CheckDamagedArchives(const CPtr<CMemoryBlob>& blob, int count, TUse use)
{
	// Tries every shorter length, from nothing to one byte less than the whole. The given use must
	// therefore need the archive up to its last byte, or the expected exception would not come.
	for (std::size_t length = 0; length < blob->Bytes.size(); ++length) {
		const auto cut = MakeObject<CMemoryBlob>(std::vector(blob->Bytes.begin(), blob->Bytes.begin() + length));
		EXPECT_THROW(LoadFromArchive(cut, use), CCheckException) << length;
	}
	std::mt19937 random(5);
	for (int i = 0; i < count; ++i) {
		std::vector<std::byte> bytes = blob->Bytes;
		// Replaces one byte, now and then by the same value; the blob must not be empty.
		bytes[random() % bytes.size()] = static_cast<std::byte>(random());
		// Only CCheckException counts as a refusal; any other exception leaves the function and
		// fails the test.
		try {
			LoadFromArchive(MakeObject<CMemoryBlob>(bytes), use);
		} catch (const CCheckException&) {
		}
	}
}
