/*
 * Writes semantic classes, and lists that other objects share with them, into the XML debug log.
 * WriteSemanticClass opens the node of a class, lets the static helpers fill it one after the
 * other and closes it. The helpers get no node as a parameter: what they write goes into the one
 * that is open, so the order of calls shapes the output and an opened node has to be closed on the
 * same path. Numbers stored in a class are resolved through the dictionary that the class belongs
 * to.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/CompiledRules.h"
#include "dictionary/statistics/FrequencyStatistics.h"
#include "dictionary/statistics/TopicStatistics.h"
#include "dictionary/words/SemanticClassIterator.h"
#include "dictionary/words/SemanticSlot.h"

using enum TDictionaryObjectType;

// Lists that several objects have.

void WriteClassifyingGrammemes(CXmlLog& log, const CSemanticDictionary& dictionary,
                               std::span<const TGrammeme> grammemes)
{
	WriteObjectList(log, dictionary, u"ClassifyingGrammemes", GrammemeInfo, grammemes);
}

void WritePragmaticClasses(CXmlLog& log, const CSemanticDictionary& dictionary,
                           std::span<const std::uint16_t> pragmaticClasses)
{
	WriteObjectList(log, dictionary, u"PragmaticClasses", PragmaticClass, pragmaticClasses);
}

static void writeCollocations(CXmlLog& log, const CSemanticDictionary& dictionary,
                              const CObjectList<CCollocation>& collocations)
{
	// Walks the ids rather than the objects, since the log function takes an id. Entries without
	// an object are passed over.
	for (const TObjectId id : collocations.Ids()) {
		if (id != NoObjectId)
			WriteDictionaryObjectToXML(log, dictionary, Collocation, id);
	}
}

void WriteCollocationList(CXmlLog& log, const CSemanticDictionary& dictionary,
                          const CObjectList<CCollocation>& collocations, std::u16string_view name)
{
	// Returns before a node is opened, so an empty list leaves neither a node nor a size.
	if (!log.IsEnabled() || collocations.IsEmpty())
		return;
	// This test and the one at the end must agree, or the caller's node would be closed in place
	// of the list's own. Without a name the size, too, becomes an attribute of the caller's node.
	if (!name.empty())
		log.OpenGenericNode(name);
	log.AddIntAttribute(u"Size", collocations.Count());
	writeCollocations(log, dictionary, collocations);
	if (!name.empty())
		log.CloseNode();
}

void WritePrivateParadigmLevels(CXmlLog& log, const CObjectList<CSyntParadigmLevel>& levels)
{
	// Needs no dictionary, because the list yields the levels themselves and not their numbers.
	WriteObjectNodes(log, u"PrivateLexicalParadigmLevels", levels,
	                 [&](const CSyntParadigmLevel* level) { WriteSyntParadigmLevel(log, level); });
}

void WriteLexicalCoreSlotClass(CXmlLog& log, const CSemanticDictionary& dictionary, int slotClass)
{
	// A slot without a class leaves no attribute.
	if (slotClass != CSemanticSlotInfo::NoClass)
		WriteNumberedObject(log, dictionary, SemanticSlotClassInfo, slotClass, u"LexicalCoreSlotClass");
}

// Classes.

static constexpr std::pair<CSemanticClass::TType, std::u16string_view> typeNames[] = {
	{CSemanticClass::TType::Semantic, u"SemanticClass"},
	{CSemanticClass::TType::Lexical, u"LexicalClass"},
	{CSemanticClass::TType::Derivate, u"SemanticDerivate"},
};

static constexpr std::pair<CSemanticClass::THyperonymType, std::u16string_view> hyperonymTypeNames[] = {
	{CSemanticClass::THyperonymType::None, u"Not a hyperonym"},
	{CSemanticClass::THyperonymType::Hyperonym, u"Hyperonym"},
	{CSemanticClass::THyperonymType::Pronoun, u"Pronoun"},
	{CSemanticClass::THyperonymType::UnknownWord, u"Unknown word"},
};

// Writes the type, the parent and what the class may stand for. Optional parts are tested first,
// so a missing attribute means that the class has no such value.
static void writePlaceInHierarchy(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	log.AddStringAttribute(u"Type", GetEnumeratorName(typeNames, c.GetType()));
	// A class at the top of the tree has no parent to name.
	if (c.GetParentNumber() != UndefinedClass)
		WriteLexicalClassAttribute(log, dictionary, c.GetParentNumber(), u"Parent");
	if (const std::u16string_view name = dictionary.FindExternalName(c.GetNumber()); !name.empty())
		log.AddStringAttribute(u"ExternalName", name);
	AddFlagAttribute(log, u"IsRepresentative", c.IsRepresentative());
	AddFlagAttribute(log, u"IsTranslationViaParentAllowed", c.IsTranslationViaParentAllowed());

	log.AddStringAttribute(u"HyperonymType", GetEnumeratorName(hyperonymTypeNames, c.GetHyperonymType()));
	// The scope is written only for a class that has a hyperonym type; for the others it is left
	// out even if it is set.
	if (c.GetHyperonymType() != CSemanticClass::THyperonymType::None && c.GetHyperonymScope() != UndefinedClass)
		WriteLexicalClassAttribute(log, dictionary, c.GetHyperonymScope(), u"HyperonymScope");
	WriteObjectList(log, dictionary, u"PossibleHyperonyms", SemanticClass, c.GetPossibleHyperonyms());
	// The class keeps only an index into its slots, and null says that it is no lexical core. What
	// is logged is the class of the slot, taken from the slot's info.
	if (const CSemanticSlot* const coreSlot = c.GetLexicalCoreSlot())
		WriteLexicalCoreSlotClass(log, dictionary, coreSlot->GetInfo().GetClassIndex());
}

static void writeFlags(CXmlLog& log, const CSemanticClass& c)
{
	// One stored bit serves both flags, and the type of the class decides which of them it means.
	// The other would be false whatever the bit says, so only the fitting one is written.
	if (c.IsLexical())
		AddFlagAttribute(log, u"IsLexicalFunctionValue", c.IsLexicalFunctionValue());
	else
		AddFlagAttribute(log, u"IsLexicalFunction", c.IsLexicalFunction());
	AddFlagAttribute(log, u"IsUnderConstruction", c.IsUnderConstruction());
	AddFlagAttribute(log, u"IsAutomatic", c.IsAutomatic());
	AddFlagAttribute(log, u"IsNormal", c.IsNormal());
	AddFlagAttribute(log, u"IsGrammatical", c.IsGrammatical());
	AddFlagAttribute(log, u"IsSpecial", c.IsSpecial());
	AddFlagAttribute(log, u"IsPronoun", c.IsPronoun());
	AddFlagAttribute(log, u"IsControlled", c.IsControlled());
	AddFlagAttribute(log, u"CanBeReferentiallyControlled", c.CanBeReferentiallyControlled());
	AddFlagAttribute(log, u"IsIdiomatic", c.IsIdiomatic());
	AddFlagAttribute(log, u"IsUserClass", c.IsUserClass());
}

static void writeRelatedObjects(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	// The stored list would not do here: for a lexical class or a derivate it stops short of the
	// class itself. GetAncestors completes it, so a class appears at the end of its own ancestors.
	// A derivate 90 of the lexical class 70 gets the stored numbers, then 70, then 90.
	CArray<std::int32_t> ancestors;
	c.GetAncestors(ancestors);
	WriteObjectList(log, dictionary, u"Ancestors", SemanticClass, ancestors);
	WriteObjectList(log, dictionary, u"Children", SemanticClass, c.GetChildren());
	WriteObjectList(log, dictionary, u"Representatives", SemanticClass, c.GetRepresentatives());
	WriteClassifyingGrammemes(log, dictionary, c.GetClassifyingGrammemes());
	WriteObjectList(log, dictionary, u"PolysemicObjects", SemanticClass, c.GetPolysemicObjects());
	WriteObjectList(log, dictionary, u"MainPolysemicObjects", SemanticClass, c.GetMainPolysemicObjects());
	WriteObjectList(log, dictionary, u"Semantemes", SemantemeInfo, c.GetSemantemes());
	WriteObjectList(log, dictionary, u"DescendantsSemantemes", SemantemeInfo, c.GetDescendantsSemantemes());
	// The slots are objects in a list, but the log function wants numbers, hence the ids.
	WriteObjectList(log, dictionary, u"SemanticSlots", SemanticSlot, c.GetSemanticSlots().Ids());
	WritePragmaticClasses(log, dictionary, c.GetPragmaticClasses());
}

// Those of the class and those that it inherits.
static void writeInheritedCollocations(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	CSemanticClassIterator iterator;
	// The node is opened only once a class with collocations is found, so that a class without any
	// leaves no empty node.
	if (!iterator.FindClassWithList(&c))
		return;
	log.OpenNode(u"Collocations", {}, nullptr, XNF_KeepOrder);
	// The first class is already found when the loop begins, so it is written before the next is
	// sought. FindNext starts from the class last found and may only follow a successful search.
	// The nearest class comes first; the climb passes over classes with an empty list and ends at
	// one that does not inherit. If a class has no list but inherits from a parent that has one,
	// the parent's is the first to be written.
	do {
		writeCollocations(log, dictionary, iterator.GetCollocations());
	} while (iterator.FindNext());
	log.CloseNode();
}

static void writeRules(CXmlLog& log, const CSemanticClassRules& rules)
{
	// The names of the nodes are not those of the getters: what the rules call grammeme synthesis
	// appears in the log as the realization of semantemes.
	WriteObjectNodes(log, u"AlternativeSynthesisRules", rules.GetAlternativeImplementationRules(),
	                 [&](const auto* rule) { WriteAlternativeImplementationRule(log, *rule); });
	WriteObjectNodes(log, u"SemantemeRealizationRules", rules.GetGrammemeSynthesisRules(),
	                 [&](const auto* rule) { WriteGrammemeSynthesisRule(log, *rule); });
	WriteObjectNodes(log, u"TranslationRules", rules.GetTranslationRules(),
	                 [&](const auto* rule) { WriteTranslationRule(log, *rule); });
}

void WriteLexicalFunctionArguments(CXmlLog& log, const CSemanticClass& semanticClass)
{
	// Tested here as well as by the caller's own node, because the function is also open to
	// callers outside this class's log.
	if (!log.IsEnabled() || semanticClass.GetLexicalFunctionArguments().empty())
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&semanticClass);
	const auto writeSlot = [&](std::uint16_t slot, std::u16string_view name) {
		// The value slot may be undefined, and then its attribute is left out.
		if (slot != UndefinedSemanticSlot)
			WriteSemanticSlotAttributeByIndex(log, dictionary, slot, name);
	};
	log.OpenTitledNode(u"LexiclaFunctionArguments");
	for (const CLexicalFunctionArgument& argument : semanticClass.GetLexicalFunctionArguments()) {
		writeSlot(argument.GetArgumentSlot(), u"ArgumentSemanticSlot");
		writeSlot(argument.GetValueSlot(), u"ValueSemanticSlot");
		for (const std::int32_t argumentClass : argument.GetArgumentClasses())
			WriteLexicalClassAttribute(log, dictionary, argumentClass, u"Argument");
	}
	log.CloseNode();
}

// How common each word is for the meaning.
static void writeLexemeStatistics(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	// Asked only for lexical classes and derivates, since they are the ones that have lexemes. The
	// quality belongs to the pair of word and meaning, so a word with several meanings can have a
	// different one in the log of each.
	const CFrequencyStatistics statistics(dictionary);
	log.OpenNode(u"LexemeToClassStatistics");
	for (const std::int32_t lexeme : c.GetLexemes()) {
		const CQuality quality = statistics.GetQuality(*dictionary.GetLexeme(lexeme), c);
		WriteLexemeRefToXml(log, dictionary, lexeme, FixedPointToString(quality));
	}
	log.CloseNode();
}

static void writeTopicStatistics(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	// The median comes from a table of its own, indexed by the number of the class; the qualities
	// for single topics come from the topic statistics below.
	const CQuality median =
		GetStatisticsTable<CClassMedians>(dictionary, TStatisticsTable::Topics).GetMedianQuality(c.GetNumber());
	const CTopicStatistics& topics = CTopicStatistics::Of(dictionary);
	log.OpenNode(u"TopicStatistics");
	log.AddStringAttribute(u"MedianFrequencyQuality", FixedPointToString(median));
	// The function called here goes through the topics and asks back for the quality of each, so
	// the class number has to be bound in the lambda.
	WriteTopicQualities(log, dictionary,
	                    [&](std::uint16_t topic) { return topics.GetClassTopicQuality(c.GetNumber(), topic); });
	log.CloseNode();
}

static void writeUserMarkers(CXmlLog& log, const CSemanticDictionary& dictionary, const CSemanticClass& c)
{
	CArray<const void*> markers;
	// User objects are found by the number of the class and come back as untyped pointers. For
	// this key they are read as zero-terminated UTF-16 texts.
	dictionary.UserDictionary().FindUserObjectsByKey(c.GetNumber(), markers);
	// The index keeps the attribute names apart: two markers become Marker0 and Marker1.
	for (std::size_t i = 0; i < markers.size(); ++i)
		log.AddStringAttribute(u"Marker" + UnicodeStr(i), ZeroTerminatedText(static_cast<const char16_t*>(markers[i])));
}

void WriteSemanticClass(CXmlLog& log, const CSemanticClass* semanticClass, std::optional<std::u16string_view> title)
{
	// The null test must come first, since opening the node needs the class. If no node is opened,
	// the function leaves at once, and there is nothing to close.
	if (semanticClass == nullptr || !OpenObjectNode(log, semanticClass, u"SemanticClass", title))
		return;
	const CSemanticClass& c = *semanticClass;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(semanticClass);
	WriteObjectTarvikLink(log, semanticClass);
	writePlaceInHierarchy(log, dictionary, c);
	writeFlags(log, c);
	writeRelatedObjects(log, dictionary, c);
	writeInheritedCollocations(log, dictionary, c);
	// Idioms belong to lexical classes and derivates, terms to semantic classes.
	if (c.IsLexical()) {
		WriteObjectList(log, dictionary, u"Lexemes", Lexeme, c.GetLexemes());
		WriteCollocationList(log, dictionary, c.GetIdioms(), u"Idioms");
	} else {
		WriteCollocationList(log, dictionary, c.GetTerms(), u"Terms");
	}
	WritePrivateParadigmLevels(log, c.GetPrivateParadigmLevels());
	// A class without rules has a null pointer here.
	if (const CSemanticClassRules* const rules = c.GetRules())
		writeRules(log, *rules);
	WriteLexicalFunctionArguments(log, c);
	log.AddIntAttribute(u"LexicalChildrenCount", c.GetLexicalChildrenCount());
	log.AddIntAttribute(u"TClassID", c.GetNumber());
	WriteTarvikId(log, semanticClass);
	if (c.IsLexical())
		writeLexemeStatistics(log, dictionary, c);
	writeTopicStatistics(log, dictionary, c);
	// Must stay before the node is closed, because the markers are attributes of the class's own
	// node.
	writeUserMarkers(log, dictionary, c);
	log.CloseNode();
}
