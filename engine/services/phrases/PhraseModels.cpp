// Each word of a phrase gets its model: what it may become.

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "modules/letters/Letters.h"
#include "semantics/translations/Translation.h"
#include "services/phrases/NormalFormSynthesizerStructureTransformer.h"
#include "services/phrases/PhraseLexemes.h"
#include "synthesis/models/SynthesisModel.h"
#include "synthesis/words/LexemeParadigms.h"

using SembraEngine::CNormalFormSynthesizerException;
using CTransformer = CNormalFormSynthesizerStructureTransformer;

// The default of such a category says "small". One that the paradigm lacks allows both.
static bool narrowCapital(CGrammarValueSet& value, TGrammarCategory CMainHeader::*category, bool isCapital)
{
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	// The category is given as a member of the header, so it is first looked up in the header that
	// belongs to this table.
	if (!table.HasCategory(CMainHeader::Of(&table).*category))
		return true;
	const TGrammeme small = CGrammarCategory::GetDefaultGrammemeOf(&table, category);
	return isCapital ? value.ExcludeGrammeme(small) : value.SelectGrammeme(small);
}

// Works in two stages: the case of the lemma's first letter narrows the grammar value, then the
// model is cut down to the lexeme. The second may fail after the first has changed the model, so
// callers that want to go on with it work on a copy.
bool LexemeFitsModel(CSynthesisModel& model, const CLexeme& lexeme)
{
	const std::u16string_view lemma = lexeme.GetLemma();
	// A lemma that is empty or begins with a sign without case says nothing about capitals, and
	// the first stage is skipped.
	const Unicode::TSymbolCase symbolCase = lemma.empty() ? Unicode::SC_None : Unicode::GetSymbolCase(lemma.front());
	if (symbolCase != Unicode::SC_None) {
		const bool isCapital = symbolCase != Unicode::SC_Lower;
		CGrammarValueSet value = model.GrammarValue;
		// A small lemma selects "small" in the category of the class only, so the word itself may
		// still be written with a capital. A capital one excludes "small" in both. The model is
		// changed only when the copy has passed every step.
		if (!value.SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes()) ||
		    !narrowCapital(value, &CMainHeader::ClassCapitalizationCategory, isCapital) ||
		    (isCapital && !narrowCapital(value, &CMainHeader::CapitalizationCategory, isCapital)) ||
		    !model.SetInvariantGrammarValue(value))
			return false;
	}
	return model.RestrictToLexeme(lexeme);
}

// By itself synthesis writes "a" rather than "an", but a phrase may have the one or the other.
bool GivenLexemeFitsModel(CSynthesisModel& model, const CLexeme& lexeme)
{
	const bool hasWords = !model.Lexemes.empty(); // nobody writes a proform
	// The lexeme is added only if it belongs to the class of the model; any other is left for
	// LexemeFitsModel to judge.
	if (hasWords && std::ranges::count(model.Lexemes, &lexeme) == 0 &&
	    std::ranges::count(model.LexicalClass->GetLexemes(), lexeme.GetNumber()) > 0)
		model.Lexemes.push_back(&lexeme);
	return LexemeFitsModel(model, lexeme);
}

// Runs after the export, on the tree that it has built. The order counts: the root is settled
// before the models, slots are assigned to words that have models, and lost words are sought last,
// when the tree has its final shape.
void CTransformer::CreateSynthesisModels()
{
	using enum CNormalFormSynthesizerException::TErrorCode;
	const CStage models(*this, u"Synthesis models creation");
	dump(u"Before");
	CConstituent& root = *Target.Root;
	// This comes first because CreateModels takes the paradigm of a node as it finds it.
	if (Structure.RootSyntParadigmGrammeme != UndefinedGrammeme) {
		const CStage stage(*this, {}, NFT_RootParadigmReselection);
		if (!forceRootGrammeme())
			FallBack(u"!!!Failed to force root syntparadigm", FailedToCreateSynthesisModels);
	}
	if (Structure.ResetSizeAndStatus)
		resetSizeAndStatus();
	{
		// The braces end each stage together with its step, so the dump inside still belongs to
		// that stage.
		const CStage stage(*this, u"Models creation", NFT_SynthesisModelsCreation);
		CreateModels(root);
		dump(u"After");
	}
	{
		const CStage stage(*this, u"Slots creation", NFT_SurfaceSlotsCreation);
		AssignSlots(root);
		dump(u"After");
	}
	{
		const CStage stage(*this, u"Filtering deleted");
		removeLostConstituents();
	}
	dump(u"After");
}

// Drops from both maps the nodes that are no longer below the root, so that later steps don't meet
// words outside the tree.
void CTransformer::removeLostConstituents()
{
	CConstituentSet present;
	Target.Root->AddSubtreeToSet(present);
	for (auto entry = SourceConstituentMap.begin(); entry != SourceConstituentMap.end();) {
		if (present.contains(entry->first)) {
			++entry;
			continue;
		}
		// Looked up before the source entry is erased, since the client is read from that entry.
		const auto client = ClientConstituentMap.find(entry->second.Client);
		if (client != ClientConstituentMap.end() &&
		    client->second == entry->first) // a child of two parents has two nodes
			ClientConstituentMap.erase(client);
		// Erasing gives the next entry, so the loop doesn't advance by itself.
		entry = SourceConstituentMap.erase(entry);
	}
}

// ==== One word

void CTransformer::CreateModels(CConstituent& node)
{
	// A node that already has a paradigm gets a forced model of it. One without gets its paradigm
	// from its translations. Without a class there is no model, and that ends the whole synthesis.
	std::unique_ptr<CSynthesisModel> model;
	if (node.Class != nullptr)
		model = node.SourceSyntParadigm != nullptr
		            ? CreateModelForParadigm(node, *node.SourceSyntParadigm, TForced::Yes)
		            : createModelOfTranslations(node);
	if (model == nullptr) {
		if (DebugEnabled)
			Log.AddNodeLink(u"Failed synthesis model creation", node.GetDebugName(), &node);
		throw CNormalFormSynthesizerException(CNormalFormSynthesizerException::FailedToCreateSynthesisModels);
	}
	// From here on the node holds the model. The children come afterwards, so a parent has its
	// model before they get theirs.
	node.SetModel(model.release());
	for (const CConstituentChild& entry : node.Children)
		CreateModels(*entry.Child);
}

// Runs a step that may fail half-way, and leaves the model as it was then.
template <class TStep>
static bool narrowOrKeep(CSynthesisModel& model, TStep step)
{
	// The step works on a copy, and only success brings the result back, so a failed step leaves
	// no trace.
	CSynthesisModel narrowed = model;
	const bool isDone = step(narrowed);
	if (isDone)
		model.TakeStateFrom(std::move(narrowed));
	return isDone;
}

// Stops at the first translation that doesn't fit and may leave the value narrowed in part, so
// callers pass a copy. A word without translations always passes.
static bool narrowByTranslations(const CConstituent& node, CGrammarValueSet& value)
{
	return std::ranges::all_of(
		node.Translations, [&](const CTranslation* translation) { return translation->RestrictGrammarValue(value); });
}

// For a word that an expression has brought: the first paradigm that suits the expression and the place of the word.
std::unique_ptr<CSynthesisModel> CTransformer::createModelOfTranslations(CConstituent& node) const
{
	const std::uint16_t number = node.GetSurfaceSlotInParent();
	// The root has no slot, and then the place puts no limit on it.
	const CSurfaceSlot* const slot = number != UndefinedSurfaceSlot ? Dictionary.SurfaceSlots()[number] : nullptr;
	const CSyntParadigm* firstPossible = nullptr;
	for (const CSyntParadigm* const paradigm : Dictionary.SyntParadigms()) {
		std::unique_ptr<CSynthesisModel> model = CreateModelForParadigm(node, *paradigm, TForced::No);
		if (model == nullptr)
			continue;
		// Kept in case no paradigm suits both the expression and the place: the first that gives a
		// model at all.
		if (firstPossible == nullptr)
			firstPossible = paradigm;
		CGrammarValueSet value = model->GrammarValue;
		// CreateModelForParadigm merely tries to fit the slot and goes on if it can't. Here a
		// paradigm that doesn't fit is passed over for the next.
		if (narrowByTranslations(node, value) &&
		    (slot == nullptr || CGrammarValueExpression::Filter(slot->GetFillerExpression(), value)) &&
		    model->RestrictGrammarValue(value)) {
			node.SourceSyntParadigm = paradigm;
			return model;
		}
	}
	// If not even a loose model was possible, the first paradigm of the dictionary is forced. The
	// choice is stored in the node before the model is made from it.
	node.SourceSyntParadigm = firstPossible != nullptr ? firstPossible : Dictionary.SyntParadigms()[0];
	return CreateModelForParadigm(node, *node.SourceSyntParadigm, TForced::Yes);
}

// The grammar knows forms that some words lack: «деньги» has no singular.
static bool narrowToForms(const CLexeme& lexeme, CGrammarValueSet& value, const CGrammarValueConvertor& convertor)
{
	const Morphology::CGrammarValue wanted = convertor.ConvertToMorphology(value);
	CArray<Morphology::CParadigmPtr> paradigms;
	GetLexemeParadigms(lexeme, convertor, paradigms);
	// Unites the values of the forms that all paradigms of the lexeme have. If every form of
	// «деньги» is plural, only the plural is in it, and the singular then drops out of the value.
	CGrammarValueSet known;
	CArray<Morphology::CWordAnalysisPtr> forms;
	for (const Morphology::CParadigmPtr& paradigm : paradigms) {
		paradigm->GetForms(wanted, forms);
		for (const Morphology::CWordAnalysisPtr& form : forms)
			known.Unite(convertor.ConvertMorphologyValue(form->GetVariantGrammarValue(0)));
	}
	// A lexeme without a single form gives false rather than an empty value, and the caller keeps
	// its model unchanged.
	return !known.IsNull() && value.IntersectCategoriesOfKinds({TGrammarCategoryKind::Morphological}, known);
}

// A forced model goes without what it can't satisfy.
std::unique_ptr<CSynthesisModel>
CTransformer::CreateModelForParadigm(const CConstituent& node, const CSyntParadigm& paradigm, TForced forced) const
{
	using TProform = CSynthesisModel::TProform;
	using TEmergencyModel = CSynthesisModel::TEmergency;
	// Only a word that the host has hidden may turn into a proform.
	const TProform proform = HiddenConstituents.contains(&node) ? TProform::Possible : TProform::Never;
	std::unique_ptr<CSynthesisModel> model =
		CSynthesisModel::CreateForClass(*node.Class, paradigm, proform, TEmergencyModel::No);
	// The emergency model is a last resort: an unforced trial gives up instead, so that another
	// paradigm can be tried.
	if (model == nullptr && forced == TForced::Yes)
		model = CSynthesisModel::CreateForClass(*node.Class, paradigm, proform, TEmergencyModel::Yes);
	if (model == nullptr)
		return nullptr;

	// These steps run through narrowOrKeep, so each may fail without harm to the model. Some take
	// things for granted: this one a source lexeme, takePlace a slot in a parent, and keepForms at
	// least one lexeme.
	const auto fitLexeme = [&](CSynthesisModel& trial) { return GivenLexemeFitsModel(trial, *node.SourceLexeme); };
	const auto followTranslations = [&](CSynthesisModel& trial) {
		CGrammarValueSet value = trial.GrammarValue;
		return narrowByTranslations(node, value) && trial.SetInvariantGrammarValue(value);
	};
	const auto takePlace = [&](CSynthesisModel& trial) {
		CGrammarValueSet value = trial.GrammarValue;
		return CGrammarValueExpression::Filter(
				   Dictionary.SurfaceSlots()[node.GetSurfaceSlotInParent()]->GetFillerExpression(), value) &&
		       trial.RestrictGrammarValue(value);
	};
	const auto keepForms = [&](CSynthesisModel& trial) {
		CGrammarValueSet value = trial.GrammarValue;
		return narrowToForms(*trial.Lexemes.front(), value, Convertor) && trial.RestrictGrammarValue(value);
	};
	const auto takeRole = [&](CSynthesisModel& trial) {
		CGrammarValueSet value = trial.GrammarValue;
		selectRoleGrammemes(node, value);
		return trial.RestrictGrammarValue(value);
	};
	// The steps build on one another: lexeme, translations, then role. One that doesn't concern
	// the word is skipped. Without force the first failure ends the trial; with force the model
	// goes on as it was before the failed step.
	const bool isFitted =
		(node.SourceLexeme == nullptr || narrowOrKeep(*model, fitLexeme) || forced == TForced::Yes) &&
		(node.Translations.empty() || narrowOrKeep(*model, followTranslations) || forced == TForced::Yes) &&
		(narrowOrKeep(*model, takeRole) || forced == TForced::Yes);
	if (!isFitted)
		return nullptr;
	// Only an infinitive has a subject that is understood, so the children must know of it. A word that can't do with
	// its place may still get another one.
	if (node.GetSurfaceSlotInParent() != UndefinedSurfaceSlot)
		narrowOrKeep(*model, takePlace);
	// Forms can be looked up only for a single lexeme. The result is ignored on purpose of the
	// same rule: if no form fits, the model stays wider.
	if (model->Lexemes.size() == 1 && model->Lexemes.front()->IsFlective())
		narrowOrKeep(*model, keepForms);
	return model;
}

// What the place of the word says: whether it is a conjunct, and whether it is there at all.
void CTransformer::selectRoleGrammemes(const CConstituent& node, CGrammarValueSet& value) const
{
	using CLink = CSemanticStructureConjunctionLink;
	const auto isAnyLink = [this](auto test) { return std::ranges::any_of(Target.ConjunctionLinks, test); };
	// In "A, B and C" A is only a head, C only a conjunct, and B both, as it stands in two links.
	const bool isHead = isAnyLink([&](const CLink& link) { return link.Head == &node; });
	const bool isConjunct = isAnyLink([&](const CLink& link) { return link.Conjunct == &node; });
	// The first part of a double conjunction may stand several conjuncts before the link that has
	// it, so each such link is asked where its chain begins.
	const bool hasLeftBracket = isHead && isAnyLink([&](const CLink& link) {
									return link.LeftBracketPosition != CConjunctionLinkModel::NoLeftBracket &&
		                                   Target.FindLeftBracketHead(*link.Conjunct) == &node;
								});

	// The results of the narrowing are ignored here; the caller finds out whether the value still
	// suits the model when it restricts the model to it.
	const auto setDefault = [&](TGrammarCategory CMainHeader::*category, bool isDefault) {
		const TGrammeme grammeme = CGrammarCategory::GetDefaultGrammemeOf(&Dictionary.Header(), category);
		isDefault ? value.SelectGrammeme(grammeme) : value.ExcludeGrammeme(grammeme);
	};
	// The default of each of these categories means that the word doesn't have the role, so it is
	// selected for the others and excluded for a word that has it.
	setDefault(&CMainHeader::ConjunctionHeadCategory, !isHead);
	// Only a word outside all conjunctions is bound here. For heads and conjuncts the category
	// stays open.
	if (!isHead && !isConjunct)
		setDefault(&CMainHeader::CoordinationCategory, true);
	setDefault(&CMainHeader::DoubleConjunctionCategory, !hasLeftBracket);
	setDefault(&CMainHeader::NoConjunctionCategory, !isConjunct);

	// A word that the host didn't give has no entry, and nothing more is known of it.
	const CSourceConstituent* const source = SourceConstituentMap.Find(&node);
	if (source == nullptr)
		return;
	const CClient& client = *source->Client;
	const bool hasContentChild = std::ranges::any_of(client.ChildLinks, [this](const auto& link) {
		return Dictionary.SurfaceSlots()[link->SurfaceSlot]->GetType() != TSurfaceSlotType::Grammar;
	});
	// A word that is visible, or that has a child in a slot other than a grammar one, must be
	// present. A hidden word with grammar children alone stays open in both categories.
	if (!client.IsHidden || hasContentChild) {
		setDefault(&CMainHeader::FilledSlotCategory, true);
		setDefault(&CMainHeader::PresenceCategory, true);
	}
}
