/*
 * Writes one core of a sentence to the XML debug log. The entry point opens a node for the core,
 * adds its plain fields as attributes and hands the lists of meanings and forms to static helpers,
 * which open nodes of their own below it. Nodes are scope objects, so the nesting in the log
 * follows the nesting of the C++ blocks. Dictionary numbers are resolved through the dictionary
 * passed along, which must be the one that the core was filled from.
 */
#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "lexical/graph/SegmentKinds.h"
#include "results/sentence/SemanticSentenceLog.h"

static void writeClassesOfCore(CXmlLog& log, const CSemanticDictionary& dictionary, std::u16string_view name,
                               const CCompactIdSet& classes)
{
	const CXmlLogNodeScope node(&log, true, name);
	for (const std::int32_t number : classes.Elements())
		WriteLexicalClassAttribute(log, dictionary, number, u"LexicalClass");
}

static void writeMeaningsOfCore(CXmlLog& log, const CSemanticCoreImpl& core, const CSemanticDictionary& dictionary,
                                std::u16string_view title)
{
	using enum TDictionaryObjectType;
	writeClassesOfCore(log, dictionary, u"LexicalVariants", core.LexicalVariants);
	WriteObjectList(log, dictionary, u"OriginalLexicalVariants", SemanticClass, core.GetOriginalLexicalVariants());
	writeClassesOfCore(log, dictionary, u"SemanticVariants", core.SemanticVariants);
	WriteObjectList(log, dictionary, u"Lexemes", Lexeme, core.GetLexemes());
	// This node stays open to the end of the function, so anything written after it would land
	// inside it.
	const CXmlLogNodeScope node(&log, !core.NonDefaultSemantemes.IsEmpty(), u"NonDefaultSemantemes", title);
	for (const TSemanteme semanteme : core.GetNonDefaultSemantemes())
		WriteNumberedObject(log, dictionary, SemantemeInfo, semanteme, u"Semanteme");
}

// By category. One that has nothing but its default says nothing.
static void writeFormsOfCore(CXmlLog& log, const CSemanticCoreImpl& core, const CSemanticDictionary& dictionary)
{
	// Forms are gathered first, because whether a category deserves a node depends on how many
	// forms it has.
	CSortedMap<TGrammarCategory, CArray<const CSyntForm*>> byCategory;
	for (const TObjectId id : core.SyntForms.Elements()) {
		const auto* const form = ResolveObjectId<CSyntForm>(&dictionary.Header(), id);
		byCategory[form->GetCategory()].push_back(form);
	}
	const CXmlLogNodeScope all(&log, !byCategory.empty(), u"SyntForms");
	for (const auto& [category, forms] : byCategory) {
		const bool hasCategory = category != UndefinedGrammarCategory;
		// A lone default form is skipped, but a default beside another form is written with it, so
		// two forms give two entries. Forms without a category are written in any case.
		if (hasCategory && forms.size() == 1 && forms[0]->HasDefaultGrammeme())
			continue;
		// Without a category there is no name to look up, so no node is opened and the forms go
		// straight under SyntForms.
		const CXmlLogNodeScope node(&log, hasCategory,
		                            hasCategory ? dictionary.GrammarCategories()[category]->GetName() : u"");
		for (const CSyntForm* const form : forms)
			WriteSyntForm(log, form);
	}
}

static std::u16string_view getSegmentTypeNameOfCore(SembraEngine::TLexicalWordType type)
{
	// A new core has LWT_Count until a type is set. Handled here, it doesn't reach
	// GetWordTypeName.
	return type == SembraEngine::LWT_Count ? u"Undefined" : GetWordTypeName(type);
}

void WriteSemanticCoreToXml(CXmlLog& log, const CSemanticCoreImpl& core, const CSemanticDictionary& dictionary,
                            TLoggedForms forms)
{
	if (!log.IsEnabled())
		return;
	const CUnicodeString title = Format(u"Core: %0", {core.GetCaption(dictionary)});
	const CXmlLogNodeScope node(&log, true, u"ConstituentCore", title, &core, XNF_IncludeInParentTreePreviewNode);
	AddFlagAttribute(log, u"IsBracketed", core.IsBracketed());
	AddFlagAttribute(log, u"IsSubstitutedProform", core.IsSubstituted);
	AddFlagAttribute(log, u"IsRareForm", core.IsRare);
	log.AddIntAttribute(u"GenericId", core.GenericId);
	log.AddIntAttribute(u"BeginPosition", core.Begin);
	log.AddIntAttribute(u"EndPosition", core.End);
	log.AddIntAttribute(u"LogBegin", core.LogBegin);
	log.AddIntAttribute(u"LogEnd", core.LogEnd);
	log.AddIntAttribute(u"BeginInSourceText", core.BeginInSourceText);
	log.AddIntAttribute(u"EndInSourceText", core.EndInSourceText);
	if (core.SyntParadigm != UndefinedSyntParadigm)
		WriteNumberedObject(log, dictionary, TDictionaryObjectType::SyntParadigm, core.SyntParadigm, u"SyntParadigm");

	writeMeaningsOfCore(log, core, dictionary, title);
	WriteGrammarValueSet(log, core.GetGrammarValueSet(dictionary), u"GrammarValue");
	if (forms == TLoggedForms::All)
		writeFormsOfCore(log, core, dictionary);

	log.AddStringAttribute(u"LexicalSegmentType", getSegmentTypeNameOfCore(core.LexicalSegmentType));
	AddFlagAttribute(log, u"IsUnknownWordForTransliteration", core.IsUnknownWordForTransliteration);
	AddFlagAttribute(log, u"UseMorphologyInTransliteration", core.UsesMorphologyInTransliteration);
	log.AddStringAttribute(u"MorphoLemma", core.MorphoLemma);
	// A core without a place has Begin -1, which would become a huge unsigned offset in substr.
	// The maximum keeps the length from going negative: Begin 4 and End -1 give length 0.
	if (core.Begin >= 0)
		log.AddStringAttribute(
			u"Text", core.GetSentence().GetText().substr(core.Begin, std::max(core.End, core.Begin) - core.Begin));
	log.AddStringAttribute(u"BracketCapitalization", GetCapitalizationName(core.BracketCapitalization));
	if (core.IsTextCorrected)
		log.AddStringAttribute(u"CorrectedText", core.Text);
	WriteObjectList(log, dictionary, u"BracketedConstructions", TDictionaryObjectType::BracketedConstruction,
	                core.GetBracketedConstructions());
}
