/*
 * Checks the two models that find words by their fixed spelling: one in the main dictionary, the
 * other in a dictionary or a record of words that belongs to the user. Each test builds its
 * dictionary, makes a structure from a short text, lets the model add segments at the begin and
 * compares what firstSegments() lists. Files written for the user's words are deleted once the
 * objects that read them are gone.
 */
#include "dictionary_writer/UserDictionary.h"
#include "dictionary_writer/UserFrequencies.h"
#include "lexical/models/PunctuatorModel.h"
#include "lexical/models/RigidFormModel.h"
#include "lexical/models/UserDictionaryWordModel.h"
#include "support/CompiledDictionary.h"
#include "support/Languages.h"
#include "support/LexicalText.h"

#include "dictionary/statistics/UserFrequencyStatistics.h"

namespace {

// A dictionary of words in one form, and a context for it.
class CFixedWords {
public:
	// The description has to be complete before it is compiled, and the context is made last
	// because it points to the compiled dictionary.
	CFixedWords(std::initializer_list<std::u16string_view> words)
	{
		for (const std::u16string_view word : words)
			description.Lexemes.Add({.Lemma = std::u16string(word)});
		description.Punctuators.Add({.Name = u"FullStop", .Forms = {u"."}});
		description.Separators = u".,-";
		dictionary.emplace(description);
		context = MakeObject<LexicalAnalyser::CDictionaryContext>(
			CLexicalTools(English, CLexicalTools::TDictionary::None).Context()->Morphology, &**dictionary, nullptr);
	}

	DictionaryWriter::CDictionary description{English};
	std::optional<CCompiledDictionary> dictionary;
	// Declared after the dictionary it points to, so that it is destroyed first.
	CPtr<LexicalAnalyser::CDictionaryContext> context;
};

// Lists only the segments that start at the first position, so one that starts inside the word
// doesn't show.
std::string firstSegments(const CLexicalStructure& structure)
{
	std::string text;
	for (const CLexicalSegment* segment : structure.GetOutgoing(CLexicalText::Begin)) {
		text += (text.empty() ? "" : ", ") + CLexicalText::Text(*segment);
		text += segment->IsSpelledIncorrectly ? " misspelt" : "";
	}
	return text;
}

CLexicalStructure makeStructure(std::u16string_view text)
{
	return CLexicalStructure(CLexicalText::Begin, CEngineTextWithFormatting(text), English);
}

} // namespace

TEST(RigidFormModel, FindsWordsWithSignsAndSpaces)
{
	const CFixedWords words = {u"e.g.", u"in front of", u"in", u"PhD", u"x-ray"};
	CRigidFormModel model(words.context, 0);
	// A form that ends in a full stop is found twice, with the stop and without it: "e.g." as 0-4
	// and 0-3. Spaces may stand between its pieces, as in "e. g.", but a paragraph separator
	// breaks "in front of". A form must end where the word ends, so "in" isn't found in "inner".
	// All capitals are a proper spelling of PhD, small letters a mistake.
	struct {
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{u"e.g. cats", "0-4 RigidForm e.g., 0-3 RigidForm e.g."},
		{u"e. g. cats", "0-5 RigidForm e.g., 0-4 RigidForm e.g."},
		{u"in front of", "0-2 RigidForm in, 0-11 RigidForm in front of"},
		{u"in front\u2029of", "0-2 RigidForm in"},
		{u"inner", ""},
		{u"phd ", "0-3 RigidForm PhD misspelt"},
		{u"PHD ", "0-3 RigidForm PhD"},
		{u"x-ray.", "0-5 RigidForm x-ray"},
	};
	for (const auto& [text, segments] : cases) {
		CLexicalStructure structure = makeStructure(text);
		model.AddSegments(CLexicalText::Begin, structure);
		EXPECT_EQ(firstSegments(structure), segments) << Utf8Str(text);
	}

	// With corrections off a wrong spelling gives no segment, instead of a marked one.
	model.SetSpellingCorrectionsDisabled(true);
	CLexicalStructure structure = makeStructure(u"phd ");
	model.AddSegments(CLexicalText::Begin, structure);
	EXPECT_EQ(firstSegments(structure), "");
}

TEST(RigidFormModel, KeepsItsPiecesFromBeingRead)
{
	const CFixedWords words = {u"e.g."};
	CPunctuatorModel punctuators(words.context);
	CRigidFormModel model(words.context, 0);
	CLexicalStructure structure = makeStructure(u"e.g.");
	// The punctuator must be added first, since the model can only remove what is there. The "."
	// at 1 belongs to the abbreviation, and no segment may start at it once "e.g." is found.
	punctuators.AddSegments(CLexicalText::Begin + 1, structure);
	model.AddSegments(CLexicalText::Begin, structure);
	EXPECT_TRUE(structure.GetOutgoing(CLexicalText::Begin + 1).empty());
}

TEST(UserDictionaryWordModel, FindsTheWordsOfTheUser)
{
	const CLexicalTools tools(English);
	DictionaryWriter::CDictionary main(English);
	// The user dictionary is made for this main one, which has its identity set and is written
	// before.
	main.SetIdentity(u"main");
	const CUnicodeString mainPath = TempFile::New(u"main", u".bin"), userPath = TempFile::New(u"user", u".bin");
	main.Write(mainPath);
	DictionaryWriter::CUserDictionary user(main);
	user.Lexemes.Add({.Lemma = u"Paris"});
	user.Lexemes.Add({.Lemma = u"approx."});
	user.Lexemes.Add({.Lemma = u"café"});
	user.Write(userPath);
	{
		// The block closes the dictionary and the model before their files are deleted below.
		CSemanticDictionary dictionary(mainPath);
		dictionary.AttachUserDictionary(userPath);
		CUserDictionaryWordModel model(
			MakeObject<LexicalAnalyser::CDictionaryContext>(tools.Context()->Morphology, &dictionary, nullptr), 0);
		// Unlike the phd of the rigid forms, "paris" isn't taken as a misspelling of Paris, and
		// "cafe" doesn't match café: capitals may replace small letters, but not the other way
		// round, and accents count.
		struct {
			std::u16string_view Text;
			std::string Segments;
		} const cases[] = {
			{u"Paris ", "0-5 RigidForm Paris"},
			{u"PARIS", "0-5 RigidForm Paris"},
			{u"paris ", ""},
			{u"approx. ", "0-7 RigidForm approx., 0-6 RigidForm approx."},
			{u"cafe ", ""},
			{u"café ", "0-4 RigidForm café"},
		};
		for (const auto& [text, segments] : cases) {
			CLexicalStructure structure = makeStructure(text);
			model.AddSegments(CLexicalText::Begin, structure);
			EXPECT_EQ(firstSegments(structure), segments) << Utf8Str(text);
		}
	}
	TempFile::Delete(mainPath);
	TempFile::Delete(userPath);
}

TEST(UserDictionaryWordModel, FindsRecordedWords)
{
	DictionaryWriter::CUserFrequencies frequencies;
	// Pairs of the word in small letters, by which it is recorded, and the form in which it was
	// written.
	for (const auto& [word, form] : {std::pair(u"laptop", u"laptop"), {u"london", u"London"}, {u"don\"t", u"don\"t"}})
		frequencies.AddWord(word, form);
	const CUnicodeString path = TempFile::New(u"words", u".bin");
	frequencies.Write(path);
	{
		const CLexicalTools tools(English);
		// Declared before the model, which keeps a pointer to it.
		const CUserFrequencyStatistics statistics(path);
		CUserDictionaryWordModel model(tools.Context(), 0);
		model.SetUserFrequencyStatistics(&statistics);
		// A recorded word has no lexeme of its own. The recorded form decides what it becomes:
		// "laptop" is an unknown word, "London" a name, and "london" the same name misspelt. The
		// start of a recorded word, such as "lap", is not enough.
		struct {
			std::u16string_view Text;
			std::string Segments;
		} const cases[] = {
			{u"laptop ", "0-6 Emergency #UnknownWord"},
			{u"London ", "0-6 PersonalName #UnknownName"},
			{u"london ", "0-6 PersonalName #UnknownName misspelt"},
			{u"lap ", ""},
		};
		for (const auto& [text, segments] : cases) {
			CLexicalStructure structure = makeStructure(text);
			model.AddSegments(CLexicalText::Begin, structure);
			EXPECT_EQ(firstSegments(structure), segments) << Utf8Str(text);
		}

		// Where an apostrophe parts no words, two of them are a quotation mark inside one.
		const CFixedWords words = {u"#UnknownWord"};
		CUserDictionaryWordModel joining(words.context, 0);
		joining.SetUserFrequencyStatistics(&statistics);
		// Two apostrophes are read as the one quotation mark of the record, yet the segment covers
		// all 6 characters of the text.
		CLexicalStructure structure = makeStructure(u"don''t ");
		joining.AddSegments(CLexicalText::Begin, structure);
		EXPECT_EQ(firstSegments(structure), "0-6 Emergency #UnknownWord");
	}
	TempFile::Delete(path);
}
