/*
 * Fills one core for a constituent with its place in the text, its lexemes and classes, its texts
 * and forms and its semantemes. CreateCore always builds a new core inside the sentence first, and
 * only then compares it with the earlier ones, keeping the new one if none is equal. Semantemes
 * come from a map that SetSemanticTree fills, so that call has to precede the cores that need
 * them. The free functions near the end set single parts of a core and also work outside the
 * writer.
 */
#include "results/export/CoreWriter.h"

#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "results/sentence/SemanticSentenceCoordsConverter.h"
#include "semantics/structure/Constituent.h"

void CCoreWriter::SetSemanticTree(const CConstituent& root)
{
	// The map points at values inside the nodes, so the tree must live as long as cores are made
	// from it. Clearing drops the pointers into the former tree.
	semanticValueByIdentity.clear();
	CollectSemanticValues(root);
}

// Of several nodes that came from one word the highest counts.
void CCoreWriter::CollectSemanticValues(const CConstituent& node)
{
	// Children go first, so a parent with the same OriginalConstituent overwrites what they
	// stored. Storing before the descent would let the lowest node win.
	for (const CConstituentChild& entry : node.Children)
		CollectSemanticValues(*entry.Child);
	if (node.SourceConstituent != nullptr)
		semanticValueByIdentity[node.SourceConstituent->OriginalConstituent] = &node.SemanticValue;
}

CSemanticCoreImpl& CCoreWriter::CreateCore(const CPreciseConstituent& constituent,
                                           const CRestoredConstituents& restored)
{
	CSemanticCoreImpl& core = sentence.CreateCore();
	FillCore(constituent, restored, core);
	// The key is taken once the core is full. A core changed after this would stay filed under its
	// old key, and the change would show in each constituent that shares it.
	const std::uint32_t hash = core.GetHashKey();
	for (CSemanticCoreImpl* const known : coresByHash.ValuesOf(hash)) {
		// Different cores can have the same hash, so a match of keys alone is not enough. After
		// the removal the reference to the new core must not be used.
		if (known->IsEqual(core)) {
			sentence.RemoveCore(core);
			return *known;
		}
	}
	coresByHash.Add(hash, &core);
	return core;
}

namespace {

// A restored word is of the same kind as the one that it stands for.
SembraEngine::TLexicalWordType getCoreSegmentType(const CPreciseConstituent& constituent,
                                                  const CRestoredConstituents& restored)
{
	// A restored word without a target, like a word without an arc, ends up as LWT_NoCore.
	const CPreciseConstituent* const word = constituent.IsOvert() ? &constituent : restored.FindTarget(constituent);
	const CGenericLexicalArc* const arc = word != nullptr ? word->GetCoreArc() : nullptr;
	return arc != nullptr ? arc->Type : SembraEngine::LWT_NoCore;
}

CSemanticCoreImpl::CMainProperties getMainProperties(const CPreciseConstituent& constituent,
                                                     const CRestoredConstituents& restored,
                                                     const CSemanticSentenceCoordsConverter& converter)
{
	CSemanticCoreImpl::CMainProperties properties = {.IsBracketed = constituent.IsBracketed,
	                                                 .IsSubstitutedProform = !constituent.IsOvert(),
	                                                 .LexicalSegmentType = getCoreSegmentType(constituent, restored)};
	if (const CSyntParadigm* const paradigm = constituent.GetGenericModel().Paradigm)
		properties.SyntParadigm = paradigm->GetNumber();
	// A restored word has no words of its own in the sentence, so its LogBegin and LogEnd keep
	// their defaults.
	if (constituent.IsOvert()) {
		properties.LogBegin = converter.ToSentenceWord(constituent.CoreBegin);
		properties.LogEnd = converter.ToSentenceWord(constituent.CoreEnd);
	}
	if (!constituent.IsCoreless()) {
		const CGenericLexicalArc* const arc = constituent.GetCoreArc();
		Verify(arc != nullptr, "a word without a place in the text");
		properties.Begin = converter.ConvertBegin(arc->Begin);
		properties.End = converter.ConvertEnd(arc->End);
		properties.IsRareForm = arc->IsRare;
	}
	return properties;
}

CArray<std::int32_t> getClassNumbers(const CPreciseModel& model, const CDynamicBitSet& classes)
{
	CArray<const CSemanticClass*> found;
	model.GetLexicalClassesInSet(classes, found);
	CArray<std::int32_t> numbers;
	for (const CSemanticClass* const lexicalClass : found)
		numbers.push_back(lexicalClass->GetNumber());
	return numbers;
}

// Those that have one of the classes. A pronoun keeps its own, though its classes are those of its controller.
CArray<std::int32_t> getLexemeNumbers(const CPreciseConstituent& constituent, std::span<const std::int32_t> classes)
{
	const CPreciseModel& model = *constituent.PreciseModel;
	CArray<const CLexeme*> lexemes;
	model.GetLexemes(lexemes);
	// Lexemes need sorting out only where the constituent has fewer classes than its model. With a
	// single lexeme there is nothing to choose, and a model with an OriginalModel is the pronoun's
	// case.
	const bool keepsAll =
		lexemes.size() <= 1 || constituent.LexicalClasses == model.LexicalClasses || model.OriginalModel != nullptr;
	CArray<std::int32_t> numbers;
	for (const CLexeme* const lexeme : lexemes) {
		const auto& meanings = lexeme->GetLexicalVariants();
		// With classes {7, 9}, a lexeme with variants {3, 9} stays and one with {3, 5} goes.
		if (keepsAll || std::ranges::find_first_of(meanings, classes) != meanings.end())
			numbers.push_back(lexeme->GetNumber());
	}
	return numbers;
}

void setCoreMeanings(const CPreciseConstituent& constituent, CSemanticCoreImpl& core)
{
	const CArray<std::int32_t> classes = getClassNumbers(*constituent.PreciseModel, constituent.LexicalClasses);
	CArray<std::int32_t> lexemes = getLexemeNumbers(constituent, classes);
	// A semantic graph may leave several meanings open. Elsewhere there must be exactly one class,
	// and the first lexeme stands for the rest: {12, 30} becomes {12}. Only a restored word may
	// come without a lexeme.
	if (core.GetSentence().GetSentenceType() != SembraEngine::ST_SemanticGraph) {
		Verify(classes.size() == 1, "a word of the best tree has one meaning");
		Verify(!lexemes.empty() || !constituent.IsOvert(), "a word without a lexeme");
		if (lexemes.size() > 1)
			lexemes.resize(1);
	}
	core.SetLexemesAndClasses(constituent.GetDictionary(), lexemes, classes);

	if (constituent.UsesOriginalModel()) {
		// All classes of the original model are added, since the constituent's own set belongs to
		// the other model.
		const CPreciseModel& original = constituent.GetEffectiveModel();
		core.OriginalLexicalVariants.AddArray(getClassNumbers(original, original.LexicalClasses));
	}
}

// Whether every reading that is left takes the word for misspelled.
bool isWordMisspelled(const CPreciseConstituent& constituent)
{
	if (constituent.IsCoreless())
		return false;
	const auto& arcs = constituent.GetGenericModel().Arcs;
	// Each set bit is the index of an arc that is still possible, and rest &= rest - 1 clears the
	// lowest one. For CoreSet 0b1010 the loop looks at arcs 1 and 3, and one correctly spelled arc
	// is enough for false.
	for (std::uint32_t rest = constituent.PreciseModel->CoreSet; rest != 0; rest &= rest - 1) {
		if (!arcs[std::countr_zero(rest)]->IsSpelledIncorrectly)
			return false;
	}
	return true;
}

void addCoreSyntForms(const CPreciseConstituent& constituent, CSemanticCoreImpl& core)
{
	const CPreciseModel& model = *constituent.PreciseModel;
	for (const CGenericParadigmLevel& level : model.GenericModel->ParadigmLevels) {
		// Only forms that agree with the constituent's present classes and grammar value are
		// taken, not all that the model has.
		for (const auto& form : model.ActiveForms(level, constituent.LexicalClasses, constituent.GrammarValue))
			core.SyntForms.Add(GetObjectId(form.Form, form.Form));
	}
}

} // namespace

void AddCoreLexemes(const CPreciseConstituent& constituent, CSemanticCoreImpl& core)
{
	const CArray<std::int32_t> classes = getClassNumbers(*constituent.PreciseModel, constituent.LexicalClasses);
	core.Lexemes.AddArray(getLexemeNumbers(constituent, classes));
	// This comes after the addition, so that an undefined lexeme is dropped whether it was in the
	// core before or has just come in.
	core.Lexemes.Remove(UndefinedLexeme);
}

void SetCoreTexts(const CConstituentTextInfo& info, const CPreciseConstituent* constituent, CSemanticCoreImpl& core)
{
	core.IsUnknownWordForTransliteration = info.Transliterate;
	core.UsesMorphologyInTransliteration = info.UseMorphology;
	core.BracketCapitalization = info.BracketCapitalization;
	core.MorphoLemma = std::u16string_view(info.Word.MorphoLemma);
	// Without a segment text the fields above are still set, while Text and IsTextCorrected stay
	// as they were.
	if (info.Word.SegmentText.empty())
		return;
	core.IsTextCorrected = constituent != nullptr && isWordMisspelled(*constituent);
	// Text is filled only if it says something new: the word was misspelled, or the segment
	// differs from the word's own text. With no constituent only the second can apply.
	if (core.IsTextCorrected || info.Word.SegmentText != info.Word.Text)
		core.Text = std::u16string_view(info.Word.SegmentText);
}

void SetCoreConstructions(const CPreciseConstituent& constituent, CSemanticCoreImpl& core)
{
	const auto constructions = constituent.GetBracketedConstructions();
	if (constructions.empty())
		return;
	CDynamicBitSet numbers;
	// PossibleItems holds indexes into the list, not numbers. If the constructions have the
	// numbers 14, 3 and 8, the items {0, 2} give {14, 8}.
	for (const int index : constituent.PossibleItems)
		numbers.Add(constructions[index]->GetNumber());
	core.SetBracketedConstructions(numbers);
}

void CCoreWriter::FillCore(const CPreciseConstituent& constituent, const CRestoredConstituents& restored,
                           CSemanticCoreImpl& core) const
{
	core.GenericId = restored.GetGenericId(constituent);
	core.SetMainProperties(getMainProperties(constituent, restored, converter));
	setCoreMeanings(constituent, core);
	CConstituentTextInfo info;
	constituent.GetTextInfo(info);
	SetCoreTexts(info, &constituent, core);
	SetCoreConstructions(constituent, core);
	if (settings.ExportSyntForms)
		addCoreSyntForms(constituent, core);
	if (settings.ExportGrammemes)
		core.SetGrammemes(constituent.GrammarValue);
	// The key is the same OriginalConstituent that CollectSemanticValues stores under. If no tree
	// was set, or the word is not in it, the core gets no semantemes here.
	if (const CSemanticValue* const* const value = semanticValueByIdentity.Find(constituent.OriginalConstituent))
		core.SetSemantemes(**value);
}
