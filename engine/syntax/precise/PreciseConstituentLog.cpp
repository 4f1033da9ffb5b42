/*
 * Writes constituent trees, their qualities and the reasons of failed checks into an XML log.
 * WritePreciseConstituent starts a writer that goes down the tree by recursion: Write opens the
 * node of a constituent, and writeChildren leads back to Write for the fillers of each slot. The
 * log mode decides whether a slot shows its chosen filler or all of them. In the second case a set
 * of constituents already written, which callers may share between calls, turns repeated fillers
 * into links. Nodes carry the addresses of the logged objects, so that links can lead to them.
 */
#include "syntax/precise/PreciseConstituentLog.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/file/DictionaryObjectLink.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/precise/ConstituentTextInfo.h"

// --- Qualities

static constexpr std::u16string_view ProperComponentNames[] = {u"  GenericModel",
                                                               u"  SyntForms",
                                                               u"  Ellipsis",
                                                               u"  RequiredFiller",
                                                               u"  Capitalization",
                                                               u"  Punctuation",
                                                               u"  LinearOrder",
                                                               u"  SurfaceTreeStatistics",
                                                               u"  Conjunction",
                                                               u"  CoreLength",
                                                               u"  MissingRequiredSlots",
                                                               u"  LinkLengthAndLinearOrder",
                                                               u"  LexemeNGramms",
                                                               u"  NonTreeEstimate",
                                                               u"  LexicalVariantBasicQuality",
                                                               u"  LexicalVariantParallelAnalysis",
                                                               u"  LexicalVariantFrequencyBonus",
                                                               u"  LexicalVariantTopicBonus",
                                                               u"  LexicalVariantUserStatisticsBonus",
                                                               u"  LexicalVariantRareLexemePenalty"};
// The names are read by the number of the component, so they must stand in the order of
// TProperComponent. The assertion catches a missing or surplus name, but not two that are swapped.
static_assert(std::size(ProperComponentNames) == CProperQuality::ComponentCount);

static constexpr std::u16string_view LinkComponentNames[] = {
	u"  SurfaceSlot", u"  SemanticSlot",      u"  Collocation", u"  DiathesisRestrictions", u"  StatisticalDiathesis",
	u"  Conjunction", u"  ParallelAnalysis",  u"  Markup",      u"  SemanticStatistics",    u"  SurfaceStatistics",
	u"  Agreement",   u"  SlotToLinearOrder", u"  NonTree"};
static_assert(std::size(LinkComponentNames) == CLinkQuality::ComponentCount);

std::u16string_view GetIndentedComponentName(TProperComponent component)
{
	return ProperComponentNames[static_cast<int>(component)];
}

std::u16string_view GetIndentedComponentName(TLinkComponent component)
{
	return LinkComponentNames[static_cast<int>(component)];
}

template <class TComponent>
static void writeCompositeQuality(CXmlLog& log, const CCompositeQuality<TComponent>& quality,
                                  std::u16string_view element, std::optional<std::u16string_view> title,
                                  std::u16string_view totalName, std::span<const std::u16string_view> componentNames,
                                  TTreePreview preview)
{
	if (!log.IsEnabled())
		return;
	// The flags only change what the tree preview shows; the node has the same attributes in both
	// cases.
	const bool isShown = preview == TTreePreview::Shown;
	const int componentFlags = isShown ? XPF_UseAttributeInTreePreview : XPF_None;
	log.OpenNode(element, title, nullptr, XNF_KeepOrder | (isShown ? XNF_IncludeInParentTreePreviewNode : XNF_None));
	log.AddStringAttribute(totalName, FixedPointToString(quality.Total()),
	                       componentFlags | (isShown ? XPF_IsPreview : XPF_None));
	// Turns the position in the name table into the component, so there must not be more names
	// than components. The static assertions above make the two numbers equal.
	for (std::size_t i = 0; i < componentNames.size(); ++i)
		log.AddStringAttribute(componentNames[i], FixedPointToString(quality[static_cast<TComponent>(i)]),
		                       componentFlags);
	log.CloseNode();
}

void WriteProperQuality(CXmlLog& log, const CProperQuality& quality, std::optional<std::u16string_view> title,
                        TTreePreview preview)
{
	writeCompositeQuality(log, quality, u"ProperQuality", title, u"ProperQuality", ProperComponentNames, preview);
}

void WriteLinkQuality(CXmlLog& log, const CLinkQuality& quality, std::optional<std::u16string_view> title,
                      TTreePreview preview)
{
	writeCompositeQuality(log, quality, u"LinkQuality", title, u"TotalQuality", LinkComponentNames, preview);
}

// --- Constituents

namespace {

// These pair each value with its name, so their order is free, unlike that of the component names.
// No assertion notices a value that is missing here.
constexpr std::pair<TParentSlotLocation, std::u16string_view> ParentSlotLocationNames[] = {
	{TParentSlotLocation::Proform, u"Proform"},
	{TParentSlotLocation::Left, u"Left"},
	{TParentSlotLocation::Right, u"Right"},
	{TParentSlotLocation::Internal, u"Internal"}};

constexpr std::pair<TPossibleStep, std::u16string_view> PossibleStepNames[] = {
	{TPossibleStep::Any, u"Any"},
	{TPossibleStep::Nonrecursive, u"Nonrecursive"},
	{TPossibleStep::ToDifferentSemanticSlot, u"ToDifferentSemanticSlot"},
	{TPossibleStep::None, u"None"}};

// The log and the set of written constituents are references to the caller's objects and must
// outlive the writer. One writer serves the whole tree, and the recursion goes as deep as the tree
// does.
class CPreciseConstituentWriter {
public:
	using CConstituent = CPreciseConstituent;

	CPreciseConstituentWriter(CXmlLog& log, TPreciseLogMode mode, CHashSet<const CConstituent*>& written,
	                          CNonTreeLinkSpan links)
		: log(log), mode(mode), written(written), links(links)
	{
	}

	void Write(const CConstituent& constituent, std::optional<std::u16string_view> title = {})
	{
		const CUnicodeString name = constituent.GetDebugName();
		// The address given here is what the links to this constituent refer to in AddNodeLink.
		log.OpenNode(u"PreciseConstituent", title.value_or(name), &constituent, XNF_IsTreePreviewNode);
		writeOrigin(constituent, name);
		writeText(constituent);
		writeState(constituent);
		writeQualities(constituent);
		if (hasModels())
			WritePreciseModel(log, *constituent.PreciseModel, u"PreciseModel");
		WriteGrammarValueSet(log, constituent.GrammarValue, u"GrammarValue");
		writeClasses(constituent);
		if (hasModels())
			writeCommunicativeForms(constituent);
		const CSemanticDictionary* const dictionary = &constituent.GetDictionary();
		WritePunctuatorSet(log, constituent.LeftPunctuators.GetAllowedPunctuators(), dictionary, u"LeftPunctuators");
		WritePunctuatorSet(log, constituent.RightPunctuators.GetAllowedPunctuators(), dictionary, u"RightPunctuators");
		writePossibleItems(constituent);
		WriteCapitalizationSetAttribute(log, constituent.ParentCapitalization, u"ParentCapitalization");
		writeChildren(constituent);
		writeNonTreeLinks(constituent);
		log.CloseNode();
	}

private:
	static constexpr int InPreview = XPF_UseAttributeInTreePreview;
	static constexpr int OnlyInPreview = XPF_UseAttributeInTreePreview | XPF_IsInvisible;
	static constexpr int PreviewedByChild = XNF_IncludeInChildTreePreviewNode | XNF_UseChildTreePreview;

	CXmlLog& log;
	const TPreciseLogMode mode;
	CHashSet<const CConstituent*>& written;
	const CNonTreeLinkSpan links;

	// This and hasModels are separate questions: AllVariants has variants without models,
	// AllVariantsWithModels has both, and BestTreeWithSemanticSlots has models but one filler for
	// each slot.
	bool hasAllVariants() const
	{
		return mode == TPreciseLogMode::AllVariants || mode == TPreciseLogMode::AllVariantsWithModels;
	}
	bool hasModels() const { return mode != TPreciseLogMode::AllVariants; }

	// The dictionary and the id are both found from the address, so the object must be the one
	// that belongs to a dictionary; a local copy of it would not do.
	void writeObject(TDictionaryObjectType type, const void* object, std::u16string_view name = {},
	                 int flags = XPF_None)
	{
		WriteDictionaryObjectToXML(log, CSemanticDictionary::Of(object), type, GetObjectId(object, object), name,
		                           flags);
	}

	// ---- What it is

	void writeOrigin(const CConstituent& constituent, std::u16string_view name)
	{
		// A constituent may lack a rough one. Then the ID and both links are left out, and the
		// link to the paradigm is still written.
		if (const CGenericConstituent* const rough = constituent.GenericConstituent) {
			log.AddIntAttribute(u"ID", rough->Id, InPreview);
			log.AddNodeLink(u"GenericConstituent", name, rough);
			if (constituent.IntermediateConstituent != nullptr)
				log.AddNodeLink(u"IntermediateConstituent", name, constituent.IntermediateConstituent);
		}
		WriteObjectTarvikLink(log, constituent.GetGenericModel().Paradigm);
	}

	void writeText(const CConstituent& constituent)
	{
		log.AddIntAttribute(u"Begin", constituent.Begin);
		log.AddIntAttribute(u"End", constituent.End);
		log.AddIntAttribute(u"CoreBegin", constituent.CoreBegin);
		log.AddIntAttribute(u"CoreEnd", constituent.CoreEnd);
		if (!constituent.IsOvert())
			return;
		if (!hasAllVariants()) {
			CConstituentTextInfo info;
			constituent.GetTextInfo(info);
			WriteSourceTextInfo(log, info);
			// When MorphoLemma has size 0 or 1, the word form texts that the model gives for the
			// grammar value are listed as well.
			if (info.Word.MorphoLemma.size() <= 1 && !constituent.IsCoreless())
				writeUnfilteredLemmas(constituent);
		}
		log.AddStringAttribute(u"Lexeme", joinLemmas(constituent.GenericConstituent->Model->Lexemes), InPreview);
	}

	void writeUnfilteredLemmas(const CConstituent& constituent)
	{
		CArray<CUnicodeString> lemmas;
		constituent.GetGenericModel().GetWordFormTexts(constituent.GrammarValue, lemmas);
		if (lemmas.empty())
			return;
		log.OpenNode(u"UnfilteredMorphoLemmas");
		for (const CUnicodeString& lemma : lemmas)
			log.AddStringAttribute(lemma, u"");
		log.CloseNode();
	}

	// Drops a lemma only when the lexeme just before has the same one: the lemmas a, a, b, a give
	// "a, b, a".
	static CUnicodeString joinLemmas(std::span<const CLexeme* const> lexemes)
	{
		CUnicodeString text;
		for (std::size_t i = 0; i < lexemes.size(); ++i) {
			if (i == 0 || lexemes[i]->GetLemma() != lexemes[i - 1]->GetLemma())
				(text += i == 0 ? u"" : u", ") += lexemes[i]->GetLemma();
		}
		return text;
	}

	void writeState(const CConstituent& constituent)
	{
		AddFlagAttribute(log, u"IsCoreless", constituent.IsCoreless());
		AddFlagAttribute(log, u"IsBracketed", constituent.IsBracketed);
		AddFlagAttribute(log, u"IsSentence", constituent.IsSentence);
		log.AddStringAttribute(u"ParentSlotLocation",
		                       GetEnumeratorName(ParentSlotLocationNames, constituent.ParentSlotLocation));
		AddFlagAttribute(log, u"IsSubstitutedProform", !constituent.IsOvert());
		AddFlagAttribute(log, u"IsRootOfCollocation", constituent.IsRootOfCollocation);
		// The value is cast to a signed 32-bit number for the log, so 4294967295 reads as -1.
		log.AddIntAttribute(u"OriginalConstituentHash", static_cast<std::int32_t>(constituent.OriginalConstituent));
		AddFlagAttribute(log, u"IsSuccessfullyChecked", constituent.IsSuccessfullyChecked);
		if (constituent.HasInvalidPunctuation)
			AddFlagAttribute(log, u"HasInvalidPunctuation", true);
	}

	void writeQualities(const CConstituent& constituent)
	{
		WriteProperQuality(log, constituent.ProperQuality, {}, TTreePreview::Shown);
		log.AddStringAttribute(u"BestSubtreeQuality", FixedPointToString(constituent.BestSubtreeQuality), InPreview);
		log.AddStringAttribute(u"NextSubtreeQuality", FixedPointToString(constituent.NextSubtreeQuality));
	}

	// ---- What it may still be

	static CDynamicBitSet getLiveClasses(const CConstituent& constituent)
	{
		// A class counts as live when both the constituent and its precise model still have it.
		// The intersection is made in a copy: {1, 2, 4} and {2, 4, 5} give {2, 4}, and the
		// constituent isn't changed.
		CDynamicBitSet classes = constituent.LexicalClasses;
		classes.Intersect(constituent.PreciseModel->LexicalClasses);
		return classes;
	}

	static std::optional<std::u16string_view> findNameOfOnlyClass(const CConstituent& constituent)
	{
		// There is no name if none or several classes are left, so callers have to be ready for an
		// empty result; writeLinkToWritten then falls back to the debug name.
		const CDynamicBitSet classes = getLiveClasses(constituent);
		if (classes.Count() != 1)
			return {};
		return GetDebugInfoOf(&constituent.GetGenericModel().GetClass(classes.FindNext(0))).Name();
	}

	void writeClassList(std::u16string_view name, const CPreciseModel& model, const CDynamicBitSet& classes)
	{
		log.OpenNode(name);
		// The bits are indexes in the generic model of the model passed, and the log gets the
		// number of the class. So the set and the model must belong together, as they do in both
		// calls from writeClasses.
		for (const int index : classes)
			WriteLexicalClassAttribute(log, model.GetDictionary(), model.GenericModel->GetClass(index).GetNumber(),
			                           u"LexicalClass");
		log.CloseNode();
	}

	void writeClasses(const CConstituent& constituent)
	{
		writeClassList(u"LexicalClasses", *constituent.PreciseModel, getLiveClasses(constituent));
		if (const auto name = findNameOfOnlyClass(constituent))
			log.AddStringAttribute(u"PreviewClass", *name, OnlyInPreview);
		if (constituent.UsesOriginalModel())
			writeClassList(u"OriginalLexicalClasses", constituent.GetEffectiveModel(),
			               constituent.GetEffectiveClasses());
	}

	void writeCommunicativeForms(const CConstituent& constituent)
	{
		CArray<const CCommunicativeForm*> forms;
		constituent.GetCommunicativeForms(forms);
		if (forms.empty())
			return;
		log.OpenGenericNode(u"CommunicativeForms");
		// The list may hold null forms, which are skipped; with nothing but nulls the node stays
		// empty.
		for (const CCommunicativeForm* const form : forms) {
			if (form != nullptr)
				writeObject(TDictionaryObjectType::CommunicativeForm, form, u"CommunicativeForms");
		}
		log.CloseNode();
	}

	void writePossibleItems(const CConstituent& constituent)
	{
		// The same bit set holds indexes into three different lists. The order of the questions
		// decides which one is meant: ellipsis items first, then variants of required filling,
		// then bracketed constructions. A constituent with none of these writes nothing here.
		const CDynamicBitSet& items = constituent.PossibleItems;
		if (constituent.HasEllipsisItems()) {
			log.OpenNode(u"Array", u"EllipsisTemplateItems");
			for (const int index : items)
				writeEllipsisItem(*constituent.GetGenericModel().EllipsisItems[index]);
			log.CloseNode();
		} else if (constituent.RequiredFillingRuleVariants != nullptr) {
			WriteObjectNodes(log, u"RequiredFillingRuleVariants", items, [&](int index) {
				WriteRequiredFillingRuleVariant(log, constituent.GetRequiredFillingVariant(index));
			});
		} else if (constituent.IsBracketed) {
			log.OpenNode(u"BracketedConstructions", {}, nullptr, XNF_KeepOrder);
			for (const int index : items)
				writeObject(TDictionaryObjectType::BracketedConstruction,
				            constituent.GetBracketedConstructions()[index], u"BracketedConstruction");
			log.CloseNode();
		}
	}

	// One without a name goes by that of its template.
	void writeEllipsisItem(const CEllipsisTemplateItem& item)
	{
		const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&item);
		const TObjectId id = GetObjectId(&item, &item);
		const CObjectDebugInfo* info = dictionary.GetDebugInfo().FindObjectDebugInfo(id);
		// Only the name is borrowed from the template; the link still has the id of the item. If
		// the template has no debug information either, the name is "Item".
		if (info == nullptr || info->Name().empty())
			info = dictionary.GetDebugInfo().FindObjectDebugInfo(GetObjectId(&item, &item.GetTemplate()));
		const CDictionaryObjectLink link = {dictionary.GetLanguage(), id,
		                                    static_cast<std::int32_t>(TDictionaryObjectType::EllipsisTemplateItem)};
		log.AddXmlInDllLink(u"Item", info != nullptr ? info->Name() : u"Item", link.ToString());
	}

	// ---- Children

	void writeChildren(const CConstituent& parent)
	{
		if (parent.Children.empty())
			return;
		log.OpenNode(u"Children", {}, nullptr, XNF_IncludeInParentTreePreviewNode);
		for (const CPreciseChildSlot& slot : parent.Children) {
			if (hasAllVariants())
				writeFillerVariants(slot);
			else
				writeChosenFiller(parent, slot);
		}
		log.CloseNode();
	}

	static CUnicodeString getSlotTitle(const CPreciseChildSlot& slot)
	{
		// Without debug information for the surface slot the title is just the name of the child.
		// With it, a slot called S and a child called C give "S: C".
		CUnicodeString title;
		if (const CObjectDebugInfo* const info =
		        FindNumberedObjectDebugInfo(CSemanticDictionary::Of(slot.SurfaceSlot),
		                                    TDictionaryObjectType::SurfaceSlotInfo, slot.GetSlotNumber()))
			(title += info->Name()) += u": ";
		title += slot.Child().GetDebugName();
		return title;
	}

	void writeSurfaceSlot(const CPreciseChildSlot& slot)
	{
		writeObject(TDictionaryObjectType::SurfaceSlot, slot.SurfaceSlot, u"SurfaceSlot", InPreview);
	}
	void writeSemanticSlot(const CSemanticSlot& slot, int flags)
	{
		WriteSemanticSlotAttributeByIndex(log, CSemanticDictionary::Of(&slot), slot.GetNumber(), u"SemanticSlot",
		                                  flags);
	}
	void writeChildLink(const void* object)
	{
		// Invisible in the log itself; it brings the child into the tree preview. Both callers add
		// it after closing the node of the filler, so that it belongs to the enclosing node.
		log.AddNodeLink(u"Child", u"Child", object, XPF_IsInvisible | XPF_AddChildToTreePreviewNode);
	}

	void writeChosenFiller(const CConstituent& parent, const CPreciseChildSlot& slot)
	{
		const CPreciseFillerLink& link = slot.Head();
		const CConstituent& child = *link.Child;
		log.OpenNode(u"Child", getSlotTitle(slot), &link, PreviewedByChild);
		// Both are measured against the parent's core. With a core at 4 to 5, a child at 1 to 4 is
		// left and one at 5 to 7 is right; one that covers the core, such as 3 to 6, is neither.
		AddFlagAttribute(log, u"IsLeft", child.End <= parent.CoreBegin, InPreview);
		AddFlagAttribute(log, u"IsRight", child.Begin >= parent.CoreEnd, InPreview);
		writeSurfaceSlot(slot);
		WriteAgreementRuleMatch(log, slot.GetSlot().GetAgreementRule(), parent.GrammarValue, child.GrammarValue);
		// A role already set is shown alone. The possible ones are listed only while none is
		// chosen, and only in this mode.
		if (link.SemanticSlot != nullptr)
			writeSemanticSlot(*link.SemanticSlot, InPreview);
		else if (mode == TPreciseLogMode::BestTreeWithSemanticSlots)
			writePossibleSemanticSlots(parent, slot);
		// A precise model without the level of the slot is noted in the log and doesn't stop the
		// writing.
		if (const CPreciseModel::CLevel* const level = parent.PreciseModel->FindLevel(slot.GetSlot().GetCategory()))
			WriteParadigmLevelLink(log, *parent.PreciseModel, *level);
		else
			log.AddStringAttribute(u"ParadigmLevel", u"Missing level!");
		Write(child);
		WriteBetweenChildrenRecord(log, slot.ConjunctionWithNext);
		WriteLinkQuality(log, link.LinkQuality, {}, TTreePreview::Shown);
		log.CloseNode();
		writeChildLink(&child);
	}

	void writePossibleSemanticSlots(const CConstituent& parent, const CPreciseChildSlot& slot)
	{
		// The roles come from the surface slot and the parent's classes and grammar value. The
		// filler has no say, so the list may hold roles that don't suit it.
		CArray<const CSemanticSlot*> possible;
		parent.PreciseModel->GetFillerRestrictions(*slot.SurfaceSlot, parent.LexicalClasses, parent.GrammarValue,
		                                           possible);
		if (possible.empty())
			return;
		log.OpenGenericNode(u"SemanticSlots");
		for (const CSemanticSlot* const semanticSlot : possible)
			writeSemanticSlot(*semanticSlot, XPF_None);
		log.CloseNode();
	}

	void writeFillerVariants(const CPreciseChildSlot& slot)
	{
		log.OpenNode(getSlotTitle(slot), {}, nullptr, XNF_IncludeInParentTreePreviewNode);
		log.AddStringAttribute(u"QualityDifference", FixedPointToString(slot.NextVariantLoss));
		log.AddStringAttribute(u"PossibleStep", GetEnumeratorName(PossibleStepNames, slot.PossibleStep));
		// Fillers are numbered from 0 in the order of the slot, and writeFillerVariant puts a "+"
		// before those after the first.
		int number = 0;
		for (const CPreciseFillerLink& link : slot.Fillers())
			writeFillerVariant(slot, link, number++);
		WriteBetweenChildrenRecord(log, slot.ConjunctionWithNext);
		log.CloseNode();
	}

	void writeFillerVariant(const CPreciseChildSlot& slot, const CPreciseFillerLink& link, int number)
	{
		const CConstituent& child = *link.Child;
		// Entered before Write goes down, so that a filler met again deeper down or in a later
		// slot becomes a link. This keeps shared subtrees from being written again in full.
		const bool isNew = written.insert(&child).second;
		log.OpenNode(UnicodeStr(number), {}, &link, XNF_KeepOrder | (isNew ? PreviewedByChild : XNF_IsTreePreviewNode));
		if (number > 0)
			log.AddStringAttribute(u"PreviewPrefix", u"+", OnlyInPreview);
		if (isNew)
			Write(child);
		else
			writeLinkToWritten(child);
		WriteLinkQuality(log, link.LinkQuality, {}, TTreePreview::Shown);
		// Under this name goes the ranking key of the link, not the BestSubtreeQuality of the
		// child, which Write puts in the child's own node.
		log.AddStringAttribute(u"BestSubtreeQuality", FixedPointToString(link.GetRankingKey()), InPreview);
		writeSurfaceSlot(slot);
		if (link.SemanticSlot != nullptr)
			writeSemanticSlot(*link.SemanticSlot, InPreview);
		log.CloseNode();
		// A new child has its node here, so the preview leads to it. For a repeated one the node
		// of the link stands in, with a preview text that ends in "->" instead of the subtree.
		writeChildLink(isNew ? static_cast<const void*>(&child) : &link);
	}

	void writeLinkToWritten(const CConstituent& child)
	{
		const CUnicodeString name = child.GetDebugName();
		log.AddNodeLink(u"Link to constituent", name, &child);
		CUnicodeString preview(findNameOfOnlyClass(child).value_or(name));
		log.AddStringAttribute(u"PreviewClass", preview += u" ->", OnlyInPreview);
	}

	void writeNonTreeLinks(const CConstituent& constituent)
	{
		for (const CBaseNonTreeLink* const link : links) {
			// Only a CPreciseNonTreeLink is asked for its controller. For other links the cast
			// gives null, and they are matched by their proform alone.
			const auto* const inTree = dynamic_cast<const CPreciseNonTreeLink*>(link);
			if (link->Proform == &constituent)
				log.AddNodeLink(u"Is proform of non-tree link", link->Model->GetDisplayName(), link);
			else if (inTree != nullptr && inTree->Controller == &constituent)
				log.AddNodeLink(u"Is controller of non-tree link", link->Model->GetDisplayName(), link);
		}
	}
};

} // namespace

void WritePreciseConstituent(CXmlLog& log, const CPreciseConstituent& constituent,
                             std::optional<std::u16string_view> title, TPreciseLogMode mode,
                             CHashSet<const CPreciseConstituent*>* written, CNonTreeLinkSpan links)
{
	if (!log.IsEnabled())
		return;
	// Serves when the caller passes no set, and then repeated fillers are noticed within this one
	// call. A set shared by several calls lets later trees link to what earlier ones wrote.
	CHashSet<const CPreciseConstituent*> writtenHere;
	CPreciseConstituentWriter(log, mode, written != nullptr ? *written : writtenHere, links).Write(constituent, title);
}

void WriteSubstitutedPreciseConstituent(CXmlLog& log, const CRequiredFillingEntry& entry)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"SubstitutedPreciseConstituent", {}, &entry);
	log.AddNodeLink(u"Parent", entry.Parent->GetDebugName(), entry.Parent);
	// The parent slot is optional; the parent and the constituent have to be there.
	if (entry.ParentSlot != nullptr)
		WriteSurfaceSlotLink(log, entry.Parent->GetDictionary(), entry.ParentSlot, u"ParentSlot");
	WritePreciseConstituent(log, *entry.Constituent, u"Constituent");
	log.AddStringAttribute(u"LinkQuality", FixedPointToString(entry.LinkQuality));
	log.CloseNode();
}

// --- Failures

// None when they are not wanted, or the log is off.
static CXmlLog* findLogForFailures(TCheckFailures failures)
{
	return failures == TCheckFailures::Logged && GetCurrentDebugLog().IsEnabled() ? &GetCurrentDebugLog() : nullptr;
}

// Writes a link and not the constituent, so the constituent's node has to get into the log by
// other means for the link to lead anywhere.
void CPreciseConstituent::LogFailureLink(TCheckFailures failures, std::u16string_view reason) const
{
	if (CXmlLog* const log = findLogForFailures(failures))
		log->AddNodeLink(reason, GetDebugName(), this);
}

void CPreciseConstituent::LogFailure(TCheckFailures failures, std::u16string_view reason, int slot) const
{
	CXmlLog* const log = findLogForFailures(failures);
	if (log == nullptr)
		return;
	log->AddStringAttribute(reason, GetDebugName());
	// The whole constituent goes into the log with its subtree, so this takes far more room than
	// LogFailureLink, which adds a single link.
	WritePreciseConstituent(*log, *this);
	if (slot != NoSlot)
		log->AddStringAttribute(u"Failed child", GetChild(slot).GetDebugName());
}

void LogConjunctionFailure(TCheckFailures failures, const CConjunctionRule* rule, std::u16string_view reason)
{
	if (CXmlLog* const log = findLogForFailures(failures)) {
		// A null rule is allowed and stands for a missing conjunction. The name with " failed"
		// after it becomes the name of the attribute, and the reason its value.
		CUnicodeString name(rule != nullptr ? GetDebugInfoOf(rule).Name() : u"<No conjunction>");
		log->AddStringAttribute(name += u" failed", reason);
	}
}
