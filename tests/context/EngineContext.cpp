/*
 * Exercises the context that a translation engine works in: its pair of languages with their
 * dictionaries, the settings from an ini file, the debug log, the statistics and the records tied
 * to a call. The fixture writes small dictionaries before a test starts. Settings depend on the
 * languages, so LoadSettings throws until SetLanguages has named both. Objects on the stack make a
 * context current, close its log, count the depth of calls and time stages; the tests nest them
 * and leave some by an exception to see that the earlier state returns.
 */
#include "context/EngineContext.h"

#include "context/DictionaryFiles.h"
#include "dictionary/words/PragmaticClass.h"
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "support/HiddenViewer.h"
#include "support/LanguagePair.h"
#include "support/XmlLogReader.h"
#include "syntax/models/QualityCalculator.h"

#include <filesystem>

namespace {

class CEngineContexts : public testing::Test {
protected:
	CLanguagePair languages;
	CEngineContext context;

	void SetUp() override
	{
		using namespace DictionaryWriter;
		languages.English.Topics.Add({.Name = u"Sport"});
		languages.English.Statistics.SentenceBreaks.Always = {.End = 1};
		CImage& image = languages.English.Image;
		const auto source = [&](std::u16string_view name, bool isGathered, bool isDerived) {
			CRecord record;
			record.Int32(0).Reference(image.AddText(name)).Bits(8, isGathered).Bits(8, isDerived).Int16(0);
			return image.Add(record);
		};
		// The position in this list is the number by which the switches know a source: 0 by hand,
		// 1 gathered, 2 an empty label without a record, 3 checked.
		const std::vector<CLabel> sources = {source(u"By hand", false, false), source(u"Gathered", false, true),
		                                     CLabel(), source(u"Checked", false, false)};
		languages.English.Set(&CMainHeader::CollocationSources, image.Add(ListOf(sources)));
		// Comes last, because the topic and the sources have to be in the description before it is
		// written out.
		languages.Write();
	}
};

TEST_F(CEngineContexts, AnswerForTheirLanguages)
{
	context.SetLanguages(English, Russian);
	context.LoadSettings({});
	for (const std::uint16_t language : {English, Russian}) {
		EXPECT_EQ(context.GetDictionary(language).GetLanguage(), language);
		EXPECT_EQ(context.GetQualityCalculator(language).GetLanguage(), language);
	}
	// A language outside the pair, or no language at all, throws; the caller does not get a null
	// dictionary.
	EXPECT_THROW(context.GetDictionary(German), CInternalException);
	EXPECT_THROW(context.GetDictionary(0), CInternalException);

	// With the same language on both sides one dictionary object serves as source and target, and
	// the English one is gone from the store.
	context.SetLanguages(Russian, Russian);
	EXPECT_EQ(&context.Target(), &context.Source());
	EXPECT_EQ(ISenseStore::Instance().FindDictionary(English), nullptr);
	EXPECT_THROW(context.GetDictionary(English), CInternalException);
}

TEST_F(CEngineContexts, AreCurrentWhileTheirEnginesRun)
{
	EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
	CEngineContext inner;
	context.Options.SetValue(u"Analysis", u"Limit", u"7");
	{
		// The inner context has no Limit, so the default 3 comes back there, while the outer one
		// has 7. The check leaves the inner scope by an exception, and its destructor must still
		// make the outer context current again.
		const CEngineContextScope outerCall(context);
		EXPECT_EQ(GetCurrentIntOption(u"Analysis", u"Limit", 3), 7);
		EXPECT_THROW(
			{
				const CEngineContextScope innerCall(inner);
				EXPECT_EQ(GetCurrentIntOption(u"Analysis", u"Limit", 3), 3);
				GenerateCheck(ERR_BAD_ARCHIVE);
			},
			CCheckException);
		EXPECT_EQ(&GetCurrentEngineContext(), &context);
	}
	EXPECT_THROW(GetCurrentEngineContext(), CInternalException);
}

// Returns the path it was given, so that the call can stand as the argument of LoadSettings. The
// file is closed before that, so the settings are read from complete text.
static CUnicodeString writeOptions(const CUnicodeString& path, std::string_view text)
{
	CFile file(path, TFileMode::Create);
	file.Write(text.data(), static_cast<int>(text.size()));
	file.Close();
	return path;
}

class CEngineSettings : public CEngineContexts {
protected:
	const CUnicodeString optionFile = TempFile::New(u"options", u"ini");
	const CUnicodeString logFile = TempFile::New(u"engine", u"log");

	// Deleting the files here rather than in the tests removes them also when an assertion ends a
	// test early.
	~CEngineSettings() override
	{
		TempFile::Delete(optionFile);
		TempFile::Delete(logFile);
	}

	void Load(std::string_view options) { context.LoadSettings(writeOptions(optionFile, options)); }
};

TEST_F(CEngineSettings, SwitchThingsOnAndOff)
{
	context.SetLanguages(English, English);
	context.LoadSettings({});
	EXPECT_EQ(context.Switches.AllowedGenres, CEnumSet{TGenre::Neutral});
	EXPECT_FALSE(context.Switches.AreSpellingCorrectionsDisabled);
	EXPECT_TRUE(context.Switches.EnabledCollocationSources.Contains(2));

	Load("[PragmaticClassesAndGenres]\nAllowedGenres=Dictionary informal\n"
	     "[LexicalAnalysis]\nDisableSpellingCorrections=2\nEnableGarbageDetection=1\n"
	     "[Collocations]\nCollocationsToDebug=abc,Def\nDisabledCollocationSources=\"BY HAND\"\n"
	     "DisableAutomaticCollocations=true\n"
	     "[General]\nUsedTarvikObjectTypesToDebug=idiom");
	// Neutral stays allowed although the option does not name it, and the word "informal" adds
	// nothing to the set.
	EXPECT_EQ(context.Switches.AllowedGenres, (CEnumSet{TGenre::Neutral, TGenre::Dictionary}));
	// The value 2 does not switch an option on, whereas 1 and true elsewhere in the same text do.
	EXPECT_FALSE(context.Switches.AreSpellingCorrectionsDisabled);
	EXPECT_TRUE(context.Switches.IsGarbageDetectionEnabled);
	// The names are kept in capitals, whatever their case in the file.
	EXPECT_EQ(context.Switches.CollocationsToDebug, (CStringSet{u"ABC", u"DEF"}));
	EXPECT_EQ(context.Switches.UsedObjectsToReport, CEnumSet{TUsedObjectKind::Idiom});
	// By hand, gathered by a program, one that the dictionary lost, checked.
	CDynamicBitSet enabled;
	// Source 0 is out because the options name it, in another case, and source 1 because its
	// second flag is set and automatic collocations are disabled. The empty entry 2 stays enabled.
	enabled.Add(2);
	enabled.Add(3);
	EXPECT_EQ(context.Switches.EnabledCollocationSources, enabled);
}

TEST_F(CEngineSettings, ThatAreWrongDoNotLast)
{
	// Turns the outcome of a call into text: the message id of a failed check, "other" for another
	// engine exception, nothing for success. The first handler that matches wins, so the one that
	// reads the id has to stay before the general one.
	const auto failureOf = [](auto call) -> std::string {
		try {
			call();
		} catch (const CCheckException& failure) {
			return std::string(failure.Error().MessageId());
		} catch (const CException&) {
			return "other";
		}
		return "";
	};
	EXPECT_EQ(failureOf([&] { context.LoadSettings({}); }), "other") << "no languages";
	context.SetLanguages(English, 0);
	EXPECT_EQ(failureOf([&] { context.LoadSettings({}); }), "other") << "no target";
	context.SetLanguages(English, Russian);
	EXPECT_EQ(failureOf([&] { Load("[A]\nno value"); }), "ERR_BAD_INI_FILE");
	EXPECT_EQ(failureOf([&] { context.LoadSettings(u"/nowhere/options.ini"); }), "other");
	EXPECT_EQ(failureOf([&] {
				  Load("[DocumentTranslation]\nLogFileName=/nowhere/");
				  context.OpenDebugLog();
			  }),
	          "other");

	// Dictionaries that were not made for each other.
	CLanguagePair strangers;
	strangers.Russian.SetIdentity(u"another pair");
	context.ResetSettings();
	strangers.Write();
	const std::string_view incompatible = "ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES";
	// SetLanguages throws only after it has taken up the dictionaries: the Russian one can still
	// be asked for, but there is no quality calculator, and LoadSettings refuses to work on this
	// half-made state.
	EXPECT_EQ(failureOf([&] { context.SetLanguages(English, Russian); }), incompatible);
	EXPECT_EQ(context.GetDictionary(Russian).GetLanguage(), Russian);
	EXPECT_THROW(context.GetQualityCalculator(Russian), CInternalException);
	EXPECT_THROW(context.LoadSettings({}), CInternalException);

	// One dictionary on both sides has no partner that it could fail to match, so the same files
	// work here and the context recovers from the failure.
	context.SetLanguages(Russian, Russian);
	context.LoadSettings({});
	EXPECT_EQ(context.GetQualityCalculator(Russian).GetLanguage(), Russian);
}

TEST_F(CEngineSettings, AskForALogOfEachCall)
{
	context.SetLanguages(English, Russian);
	Load("[DocumentTranslation]\nLogFileName=" + Utf8Str(logFile) + "\n[LexicalAnalysis]\nDebugLexicalAnalysis=true");
	EXPECT_EQ(context.GetLexicalAnalysisDebugLog(), &context.DebugLog);
	const auto call = [&](bool isFailing) {
		const CEngineContextScope scope(context);
		// Destructors run in reverse order, so the log is closed while the context is still the
		// current one. Swapping the two lines would end that.
		const DebugLogCloseScope log(context);
		context.OpenDebugLog();
		// A node opened with this flag vanishes if it is closed with nothing in it. On a failure
		// CloseNode is skipped, and the node stays in the file.
		GetCurrentDebugLog().OpenNode(u"Step", {}, nullptr, XNF_CanRollback);
		if (isFailing)
			GenerateCheck(ERR_BAD_ARCHIVE);
		GetCurrentDebugLog().CloseNode();
	};
	call(false);
	EXPECT_FALSE(context.DebugLog.IsEnabled());
	const CLogElement quiet = CXmlLogReader(logFile).Root();
	EXPECT_EQ(quiet.Find("Step"), nullptr);
	EXPECT_TRUE(quiet.Value("SemanticDictionaryVersions").starts_with("1033;")) << quiet.Text();
	// What led to a failure stays.
	EXPECT_THROW(call(true), CCheckException);
	EXPECT_NE(CXmlLogReader(logFile).Root().Find("Step"), nullptr);

	// A log that is only to be shown lies in a temporary file, which goes when nothing can show it.
	const CHiddenViewer hiddenViewer;
	context.LoadSettings({}, true);
	CUnicodeString temporary;
	// The name is not empty afterwards, so the exception comes after the assignment, when the
	// close scope ends and the log cannot be shown.
	EXPECT_THROW(
		{
			const DebugLogCloseScope log(context);
			context.OpenDebugLog();
			temporary = context.DebugLog.GetFileName();
		},
		CCheckException);
	context.ResetSettings();
	EXPECT_FALSE(temporary.empty() || FileExists(temporary));
}

TEST_F(CEngineContexts, KeepRecordsUntilTheirCallEnds)
{
	// Adds its letter to the shared string when it is destroyed, which makes the order of deletion
	// visible.
	struct CRecord {
		std::string& Deleted;
		char Name;
		~CRecord() { Deleted += Name; }
	};
	std::string deleted;
	const auto add = [&](char name) {
		context.AddCallScopeRecord(std::unique_ptr<CRecord>(new CRecord{deleted, name}));
	};
	EXPECT_THROW(add('x'), CInternalException);
	// The record that was refused outside a call is destroyed too and leaves its x behind, so the
	// string is emptied before the real checks.
	deleted.clear();
	{
		const CallDepthScope outer(context);
		add('a');
		{
			// The end of the inner call deletes what was added in it, the latest first, which
			// gives "cb"; the record a belongs to the outer call and stays. The explicit deletion
			// then takes d before a, and the end of the outer call finds nothing left.
			const CallDepthScope inner(context);
			add('b');
			add('c');
		}
		EXPECT_EQ(deleted, "cb");
		add('d');
		context.DeleteCallScopeRecords();
		EXPECT_EQ(deleted, "cbda");
	}
	EXPECT_EQ(deleted, "cbda");
}

TEST_F(CEngineSettings, LetARequestReportWhatItDid)
{
	context.SetLanguages(English, English);
	Load("[General]\nUsedTarvikObjectTypesToDebug=Term\n[Statistics]\nDebugOutputPragmaticClasses=1\n"
	     "[PragmaticClassesAndGenres]\nPragmaticClasses=Sport");
	CDebugAttributeList list;
	const auto reported = [&] {
		context.CollectDebugAttributes(list);
		std::string text;
		for (const auto& attribute : list)
			text += Utf8Str(attribute->GetName() + u"=" + attribute->GetValueAsText() + u"\n");
		return text;
	};
	// A counter counts even while the statistics are off: this 3 is part of the 7 reported later.
	// An attribute added in that state is dropped, and nothing is reported yet.
	context.Statistics.GetOrAddNamedCounter(u"Words").Add(3);
	context.Statistics.AddDebugAttribute(u"TooEarly");
	EXPECT_EQ(reported(), "");

	context.Statistics.IsOn = true;
	context.Statistics.GetOrAddNamedCounter(u"Words").Add(4);
	// A counter that has been added to cannot also be raised to a maximum.
	EXPECT_THROW(context.Statistics.GetOrAddNamedCounter(u"Words").Raise(9), CInternalException);
	context.Statistics.GetOrAddNamedCounter(u"Unused");
	// A first value below zero is kept, so the maximum does not start from 0. The counter that was
	// merely created does not appear in the report.
	context.Statistics.GetOrAddNamedCounter(u"Deepest").Raise(-5);
	context.Statistics.AddDebugAttribute(u"AnalysisError");
	context.Statistics.AddDebugAttribute(u"Sentence", u"text");
	{
		const StageTimerScope outer(context, ST_Synthesis);
		const StageTimerScope inner(context, ST_Synthesis);
	}
	// The measured time differs from run to run, so it is cleared before the report is compared as
	// a whole.
	context.Statistics.Timer(ST_Synthesis) = {};
	const CSemanticDictionary& dictionary = context.GetDictionary(English);
	const void* const used = dictionary.PragmaticClasses()[0];
	context.Statistics.RegisterUsedDictionaryObject(used, &dictionary, OU_OnAnalysis);
	// Registering the same object a second time leaves it with one user, and the report names the
	// use in the analysis.
	context.Statistics.RegisterUsedDictionaryObject(used, &dictionary, OU_InNotBestStructure);
	EXPECT_EQ(context.Statistics.UsedObjects()[0].Users.size(), 1);
	const std::string id = Utf8Str(UnicodeStr(dictionary.GetPragmaticClassTarvikId(0)));
	EXPECT_EQ(reported(), "AnalysisError=true\nSentence=text\nDeepest=-5\nWords=7\nTopic_Sport=1\n"
	                      "UsedTarvikObjectOnAnalysis=\u00B6Sport(66:" +
	                          id + ")\u00B6\n");

	// A timer that is not running cannot be stopped.
	EXPECT_THROW(context.Statistics.Timer(ST_Analysis).Stop(), CInternalException);
}

TEST_F(CEngineContexts, AskForServicesOnlyBetweenLanguages)
{
	// No languages are set yet: a service between equal languages is simply absent, while the
	// network for sentence breaks needs a source language and throws. Later it works with the
	// dictionary of the source, not the target.
	EXPECT_FALSE(context.GetTransliterator(English, English));
	EXPECT_FALSE(context.GetTranslationDictionary(Russian, Russian));
	EXPECT_THROW(context.GetSentenceBreakNetwork(), CInternalException);
	context.SetLanguages(English, Russian);
	EXPECT_EQ(context.GetSentenceBreakNetwork().Dictionary().GetLanguage(), English);
}

TEST(DictionariesFolder, SaysWhereDictionariesAre)
{
	ISenseStore& store = ISenseStore::Instance();
	SetDictionariesFolder(u"/data");
	EXPECT_EQ(GetDictionariesFolder(), u"/data");
	EXPECT_EQ(store.GetDictionaryPath(Russian), u"/data/Russian.lxq64");
	constexpr std::uint16_t Dutch = 1043; // has no dictionary
	EXPECT_EQ(store.GetDictionaryPath(Dutch), u"");
	// A path set by hand survives when the same folder is set again. A folder that really changes,
	// here to an empty one, replaces the paths of all kinds, so this one is lost.
	store.SetDictionaryPath(Russian, u"/elsewhere");
	SetDictionariesFolder(u"/data");
	EXPECT_EQ(store.GetDictionaryPath(Russian), u"/elsewhere") << "nothing has changed";
	SetDictionariesFolder(u"");
	EXPECT_EQ(store.GetDictionaryPath(Russian), u"");
}

TEST_F(CEngineContexts, ShareTheirDictionaries)
{
	context.SetLanguages(English, Russian);
	const CUnicodeString copy = TempFile::New(u"copy", u"lxq64");
	const CUnicodeString original = ISenseStore::Instance().GetDictionaryPath(English);
	std::filesystem::copy_file(Utf8Str(original), Utf8Str(copy), std::filesystem::copy_options::overwrite_existing);
	// A file with the same content may take the place of a dictionary that the context is using.
	// An English file offered as Russian is refused, both as main and as user dictionary.
	UseDictionaryFile(English, copy); // the same content
	EXPECT_THROW(UseDictionaryFile(Russian, copy), CInternalException);
	EXPECT_THROW(SetUserDictionaryPath(Russian, copy), CInternalException);
	TempFile::Delete(copy);
}

} // namespace
