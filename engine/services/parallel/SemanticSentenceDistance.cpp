/*
 * Measures two sentences against each other through the pairs of constituents that a mapper finds.
 * Each pair that can be compared gives a value between 0 and 1, by meaning or by text, and the
 * result is the root of the sum of their squares divided by a weighted count of pairs.
 * CalculateDistance has the pairs made and sets up its own engine context with languages, settings
 * and log; foldPairs then goes through them, and CPairDistance values one pair at a time.
 */
#include "sembra/SemanticSentenceDistance.h"

#include "base/ObjectRegistry.h"
#include "context/EngineContext.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"
#include "results/sentence/SemanticSentenceLog.h"
#include "sembra/SemanticSentenceMapper.h"

#include <cmath>

using namespace SembraEngine;

namespace {

// Used when the caller gives no parameters. The values for semantemes are the same in all
// categories here, though another implementation may tell them apart by the number.
class CSentenceDistanceDefaultParams final : public ISentenceDistanceParams {
public:
	double GetMissedPairWeight() const override { return 0.83; }
	double GetSameParentClassesValue() const override { return 0.07; }
	double GetDescendantClassValue() const override { return 0.39; }
	double GetEqualSemantemesValue(std::uint16_t) const override { return 0.52; }
	double GetDifferentSemantemesValue(std::uint16_t) const override { return 0.82; }
	double GetEqualTextsValue() const override { return 0.89; }
	double GetEqualTextsIgnoringCaseValue() const override { return 0.99; }
	double GetDifferentTextsValue() const override { return 0.01; }
};

// Guards the values that come from the parameters, since a caller may bring its own. A value that
// is not a number fails too, because no comparison with it holds.
double checkUnitInterval(double value)
{
	Verify(value >= 0 && value <= 1, "a value for distances doesn't lie between 0 and 1");
	return value;
}

// LWT_Count stands for a constituent without a core. It is neither a type with a meaning nor one
// with only a text, so foldPairs doesn't go on to compare such a constituent.
TLexicalWordType getNodeType(const ISemanticConstituent& constituent)
{
	return constituent.GetCore() != nullptr ? constituent.GetCore()->GetLexicalSegmentType() : LWT_Count;
}

// A word that the dictionary knows is compared by its meaning, others by their texts.
bool hasMeaning(TLexicalWordType type) { return type == LWT_Normal || type == LWT_NoCore; }
bool hasOnlyText(TLexicalWordType type) { return type == LWT_Number || type == LWT_Special || type == LWT_Unknown; }

std::u16string_view getNodeTypeName(TLexicalWordType type)
{
	constexpr std::u16string_view names[] = {
		u"Normal word",          u"Number", u"Special", u"Unknown", u"Grammar", u"Punctuator",
		u"Bracketed or Unknown", u"NoCore"};
	return type < std::ssize(names) ? names[type] : u"Not defined";
}

// Serves the log, but CalculateTextPairValue compares these texts as well: another mark in front
// would change distances and not just the display. So a word with an ellipsis and a plain one with
// the same letters count as different texts.
CUnicodeString getConstituentDisplayText(const ISemanticConstituent* constituent)
{
	if (constituent == nullptr)
		return u"<null>";
	const ISemanticCore* const core = constituent->GetCore();
	if (core == nullptr)
		return {};
	CUnicodeString text = core->IsBracketed()                   ? u"<bracketed> "
	                      : constituent->HasEllipsisTemplates() ? u"<ellipsis> "
	                      : core->IsSubstitutedProform()        ? u"<proform> "
	                                                            : u"";
	const int begin = core->GetBeginPosition();
	const int end = core->GetEndPosition();
	if (begin >= 0 && end > begin)
		text += core->GetSentence().GetText().substr(begin, end - begin);
	return text;
}

// One comparison: what two mapped words add, and in the log why.
class CPairDistance {
public:
	CPairDistance(const CEngineLanguageSlot& source, const CEngineLanguageSlot& target,
	              const ISentenceDistanceParams& parameters, CXmlLog& log)
		: source(source.Dictionary.Get()), target(target.Dictionary.Get()), parameters(parameters), log(log)
	{
	}

	// The closer relation is tested first: by default a class and its descendant get 0.39, two
	// classes with one parent 0.07, and others 0. Only equal classes go on to their semantemes.
	double CalculateClassPairValue(const ISemanticCore& sourceWord, const ISemanticCore& targetWord) const
	{
		const std::int32_t sourceNumber = getConstituentSemanticClass(sourceWord);
		const std::int32_t targetNumber = getConstituentSemanticClass(targetWord);
		if (sourceNumber == targetNumber) {
			writeReason(u"Semantic class are equal");
			return calculateSemantemesPairValue(sourceWord, targetWord);
		}
		// Semantic classes have the same numbers in all languages.
		const CSemanticClass& sourceClass = *source.GetClass(sourceNumber);
		const CSemanticClass& targetClass = *target.GetClass(targetNumber);
		if (sourceClass.HasAncestor(targetNumber) || targetClass.HasAncestor(sourceNumber)) {
			writeReason(u"One semantic class is descendant of another one");
			return checkUnitInterval(parameters.GetDescendantClassValue());
		}
		if (sourceClass.GetParentNumber() == targetClass.GetParentNumber()) {
			writeReason(u"Parents of semantic classes are equal");
			return checkUnitInterval(parameters.GetSameParentClassesValue());
		}
		return 0;
	}

	// Each text is lowered by the rules of its own language, on a copy made for this comparison.
	// The exact comparison has to come first, because afterwards the case is lost.
	double CalculateTextPairValue(const ISemanticConstituent& sourceWord, const ISemanticConstituent& targetWord) const
	{
		CUnicodeString sourceText = getConstituentDisplayText(&sourceWord);
		CUnicodeString targetText = getConstituentDisplayText(&targetWord);
		if (sourceText == targetText) {
			writeReason(u"Unknown word texts are equal");
			return checkUnitInterval(parameters.GetEqualTextsValue());
		}
		Unicode::MakeLower(sourceText, source.GetLanguage(), Unicode::SP_Inner);
		Unicode::MakeLower(targetText, target.GetLanguage(), Unicode::SP_Inner);
		if (sourceText == targetText) {
			writeReason(u"Unknown word texts are equal (case insensitive)");
			return checkUnitInterval(parameters.GetEqualTextsIgnoringCaseValue());
		}
		return checkUnitInterval(parameters.GetDifferentTextsValue());
	}

private:
	const CSemanticDictionary& source;
	const CSemanticDictionary& target;
	const ISentenceDistanceParams& parameters;
	CXmlLog& log;

	void writeReason(std::u16string_view reason) const { log.AddStringAttribute(u"Calc Reason", reason); }

	static std::int32_t getConstituentSemanticClass(const ISemanticCore& core)
	{
		// Only the first meaning counts, though a word may have several.
		Verify(!core.GetSemanticVariants().empty(), "a word without a meaning");
		return core.GetSemanticVariants()[0];
	}

	static int categoryOf(const CSemanticDictionary& dictionary, TSemanteme semanteme)
	{
		return dictionary.Semantemes()[semanteme]->GetCategory();
	}
	static TSemanteme getDefault(const CSemanticDictionary& dictionary, int category)
	{
		return dictionary.SemantemeCategories()[category]->GetUndefinedSemanteme();
	}

	// The lowest value of a category. One that only one word speaks of is compared with its default.
	double calculateSemantemesPairValue(const ISemanticCore& sourceWord, const ISemanticCore& targetWord) const
	{
		// Source and Target hold nothing until compare has set them, so they may be read only once
		// Category is no longer -1. Since no value exceeds 1, the first comparison gets in
		// whatever it yields.
		struct {
			double Value = 1.01; // more than any category has
			int Category = -1;
			TSemanteme Source;
			TSemanteme Target;
		} lowest;
		const auto compare = [&](int category, TSemanteme sourceSemanteme, TSemanteme targetSemanteme) {
			const double value = calculateCategoryValue(category, sourceSemanteme == targetSemanteme);
			if (value < lowest.Value)
				lowest = {value, category, sourceSemanteme, targetSemanteme};
		};
		const std::span<const TSemanteme> ofSource = sourceWord.GetNonDefaultSemantemes();
		const std::span<const TSemanteme> ofTarget = targetWord.GetNonDefaultSemantemes();
		const auto findInTarget = [&](int category) {
			return std::ranges::find(ofTarget, category,
			                         [&](TSemanteme semanteme) { return categoryOf(target, semanteme); });
		};
		const auto isInSource = [&](int category) {
			return std::ranges::any_of(ofSource,
			                           [&](TSemanteme semanteme) { return categoryOf(source, semanteme) == category; });
		};
		// Three loops, so that each category in either list is met: those of both words, those of
		// the source alone, those of the target alone. If the source has one of category 3 and the
		// target has one of 3 and one of 5, the first loop compares 3, the second nothing, and the
		// third the default of 5 with what the target has. Semantemes are compared by number,
		// which must mean the same in both dictionaries.
		for (const TSemanteme semanteme : ofSource) {
			const int category = categoryOf(source, semanteme);
			if (const auto other = findInTarget(category); other != ofTarget.end())
				compare(category, semanteme, *other);
		}
		for (const TSemanteme semanteme : ofSource) {
			const int category = categoryOf(source, semanteme);
			if (findInTarget(category) == ofTarget.end())
				compare(category, semanteme, getDefault(source, category));
		}
		for (const TSemanteme semanteme : ofTarget) {
			const int category = categoryOf(target, semanteme);
			if (!isInSource(category))
				compare(category, getDefault(target, category), semanteme);
		}
		if (lowest.Category == -1)
			return 0;
		if (log.IsEnabled()) {
			log.AddStringAttribute(u"Most distant semanteme category",
			                       Format(u"%0: %1 <=> %2", {source.SemantemeCategories()[lowest.Category]->GetName(),
			                                                 source.Semantemes()[lowest.Source]->GetName(),
			                                                 target.Semantemes()[lowest.Target]->GetName()}));
		}
		return lowest.Value;
	}

	// Where a category weighs much, different semantemes count little.
	double calculateCategoryValue(int category, bool isEqual) const
	{
		const auto number = static_cast<std::uint16_t>(category);
		if (isEqual)
			return checkUnitInterval(parameters.GetEqualSemantemesValue(number));
		// The reduction is at least 0 and less than 1, so what was in range before stays there. By
		// default a weight of 2 gives 0.82 * 0.5 = 0.41, a weight of 4 or more gives 0.82 * 0.01 =
		// 0.0082, and a negative one leaves 0.82.
		const double weight = source.SemantemeCategories()[category]->GetWeight().ToReal();
		const double reduction = weight < 0 ? 0 : weight >= 4 ? 0.99 : weight / 4;
		return checkUnitInterval(parameters.GetDifferentSemantemesValue(number)) * (1 - reduction);
	}
};

void writeConstituentToXml(CXmlLog& log, const ISemanticConstituent* constituent)
{
	// A pair may lack one side, which then gets no node. The dictionary comes from the current
	// engine context, so this needs the scope and the languages that CalculateDistance has set.
	if (constituent == nullptr)
		return;
	const CSemanticDictionary& dictionary =
		GetCurrentEngineContext().GetDictionary(constituent->GetSentence().GetLanguage());
	const CXmlLogNodeScope node(&log, true, getConstituentDisplayText(constituent), {}, nullptr, XNF_KeepOrder);
	log.AddStringAttribute(u"Lexical Word Type", getNodeTypeName(getNodeType(*constituent)));
	const ISemanticCore* const core = constituent->GetCore();
	// The log must not fail a comparison that succeeds: what a word lacks is empty.
	const std::int32_t meaning =
		core == nullptr || core->GetSemanticVariants().empty() ? UndefinedClass : core->GetSemanticVariants()[0];
	log.AddStringAttribute(u"Lexical Class",
	                       meaning == UndefinedClass
	                           ? std::u16string_view()
	                           : GetNumberedObjectName(dictionary, TDictionaryObjectType::SemanticClass, meaning));
	log.AddStringAttribute(u"Lemma", core == nullptr || core->GetLexemes().empty()
	                                     ? std::u16string_view()
	                                     : dictionary.GetLexeme(core->GetLexemes()[0])->GetLemma());
	const CXmlLogNodeScope semantemes(&log, true, u"Semantemes", {}, nullptr, XNF_KeepOrder);
	for (const TSemanteme semanteme :
	     core != nullptr ? core->GetNonDefaultSemantemes() : std::span<const TSemanteme>()) {
		const CSemanteme& record = *dictionary.Semantemes()[semanteme];
		log.AddStringAttribute(dictionary.SemantemeCategories()[record.GetCategory()]->GetName(), record.GetName());
	}
}

class CSemanticSentenceDistance final : public ISemanticSentenceDistance {
public:
	double CalculateDistance(const CPtr<const ISemanticSentence>& source, const CPtr<const ISemanticSentence>& target,
	                         bool opensLogInViewer, const ISentenceDistanceParams* parameters) override
	{
		const CMemoryManagerSwitcher defaultManager;
		Verify(source && target, "a distance between two sentences needs both");
		const auto mapper = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
		mapper->SetLanguages(source->GetLanguage(), target->GetLanguage());
		mapper->Map({&source, 1}, {&target, 1});
		// These are plain pointers, and the mapper that gave them lives until they have been
		// folded.
		CArray<const IMappedSemanticConstituent*> pairs;
		mapper->GetMappedConstituents(pairs);

		// From here on the member context is the current one. It is set up anew in each call, so
		// two calls on one object must not overlap. The scope that closes the log is there before
		// the log opens, so that it also covers a failure on the way.
		const CEngineContextScope scope(context);
		context.SetLanguages(source->GetLanguage(), target->GetLanguage());
		context.LoadSettings({}, opensLogInViewer);
		const DebugLogCloseScope debugLog(context);
		context.OpenDebugLog();
		const CSentenceDistanceDefaultParams defaults;
		return foldPairs(pairs, parameters != nullptr ? *parameters : defaults);
	}

private:
	CEngineContext context;

	double foldPairs(std::span<const IMappedSemanticConstituent* const> pairs,
	                 const ISentenceDistanceParams& parameters)
	{
		CXmlLog& log = context.DebugLog;
		if (log.IsEnabled()) {
			const CXmlLogNodeScope node(&log, true, u"matching", u"Mapped nodes collection", nullptr, XNF_KeepOrder);
			log.AddStringAttribute(u"NumberOfMappedNodes", UnicodeStr(pairs.size()));
		}
		const auto write = [&log](std::u16string_view name, double value) {
			if (log.IsEnabled())
				log.AddStringAttribute(name, UnicodeStr(value));
		};
		if (pairs.empty()) {
			write(u"Distance", 0);
			return 0;
		}

		const CPairDistance distance(context.Source(), context.Target(), parameters, log);
		// Starts a little above 0 so that there is something to divide by when no pair counts. One
		// comparable pair adds 0.99, which makes 1: if its value is 0.52, so is the distance.
		double nodeCounter = 0.01;
		double summaryWeight = 0;
		for (const IMappedSemanticConstituent* const pair : pairs) {
			const ISemanticConstituent* const source = pair->GetSourceConstituent();
			const ISemanticConstituent* const target = pair->GetTargetConstituent();
			std::optional<CXmlLogNodeScope> node;
			if (log.IsEnabled()) {
				node.emplace(
					&log, true,
					Format(u"%0 <-> %1", {getConstituentDisplayText(source), getConstituentDisplayText(target)}),
					std::nullopt, nullptr, XNF_KeepOrder);
			}
			const auto count = [&](double added, std::u16string_view reasonAgainst) {
				nodeCounter += added;
				log.AddStringAttribute(u"Calc distance", reasonAgainst.empty() ? u"Yes" : u"Not");
				if (!reasonAgainst.empty())
					log.AddStringAttribute(u"Reason", reasonAgainst);
				write(u"Node counter add", added);
			};
			if (source == nullptr || target == nullptr) {
				// Adds to the count but not to the sum, so a missed pair lowers the result. With
				// one pair of value 0.52 beside it the default weight gives the root of 0.2704 /
				// 1.83, about 0.38.
				count(checkUnitInterval(parameters.GetMissedPairWeight()), u"Missed pair element");
			} else if (const TLexicalWordType type = getNodeType(*source);
			           hasMeaning(type) ? !hasMeaning(getNodeType(*target))
			                            : !hasOnlyText(type) || getNodeType(*target) != type) {
				// Leaves count and sum alone, so such a pair has no effect. Types with a meaning
				// go with each other, while a number, a special or an unknown word needs its own
				// type on the other side. Types outside these two groups end here with any
				// partner.
				count(0, u"Unmatching node types");
			} else {
				count(0.99, {});
				const double value = hasMeaning(type)
				                         ? distance.CalculateClassPairValue(*source->GetCore(), *target->GetCore())
				                         : distance.CalculateTextPairValue(*source, *target);
				write(u"Pair distance", value);
				summaryWeight += value * value;
			}
			if (log.IsEnabled()) {
				writeConstituentToXml(log, source);
				writeConstituentToXml(log, target);
			}
		}
		const double result = std::sqrt(summaryWeight / nodeCounter);
		write(u"Node counter", nodeCounter);
		write(u"Summary weight", summaryWeight);
		write(u"Distance", result);
		return result;
	}
};

// Callers get the object by this name, as CalculateDistance gets its mapper; the class itself
// can't be named outside this source.
const CClassRegistration<CSemanticSentenceDistance> distanceRegistration(u"Sembra.Engine.SemanticSentenceDistance");

} // namespace
