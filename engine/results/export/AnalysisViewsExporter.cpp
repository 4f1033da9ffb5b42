/*
 * Copies what the rough and the intermediate analysis have worked out about a sentence into view
 * objects that the sentence owns. The settings choose among three exporters: for rough
 * constituents, for intermediate ones and for matched ellipsis templates. They share a base class
 * that makes at most one view for each constituent, skips words outside the sentence and converts
 * positions into the sentence's coordinates. Each exporter has to export its constituents first,
 * because links, fragments and ellipsis neighbours are found through the table of views that this
 * fills. Those whose constituent got no view are left out.
 */
#include "results/export/AnalysisViewsExporter.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "lexical/graph/LexicalSegment.h"
#include "results/export/SentenceOfWords.h"
#include "results/sentence/AnalysisViewsImpl.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"

namespace {

TObjectId getTemplateIdOf(const CEllipsisTemplateItem& item) { return GetObjectId(&item, &item.GetTemplate()); }

SembraEngine::CEllipsisTemplateMatch viewEllipsisMatch(const CEllipsisMatch& match)
{
	return {getTemplateIdOf(*match.Item), match.TemplateQuality.Units(), match.PunctuationQuality.Units(),
	        match.PreferredItemQuality.Units(), match.StatisticsQuality.Units()};
}

SembraEngine::CTreeLinkQualities viewLinkQuality(const CGenericLinkQuality& link)
{
	return {.SyntForm = link.SyntFormQuality.Units(),
	        .LinearOrder = link.LinearOrderQuality.Units(),
	        .SurfaceSlot = link.SurfaceSlotQuality.Units(),
	        .LinkDistance = link.LinkDistanceQuality.Units(),
	        .Punctuation = link.PunctuationQuality.Units(),
	        .Control = link.ControlQuality.Units(),
	        .Collocation = link.CollocationQuality.Units(),
	        .ParentLexicalVariant = link.ParentLexicalVariantQuality.Units()};
}

CSentenceArray<std::int32_t> listViewedLexemes(const CGenericConstituent& word)
{
	CSentenceArray<std::int32_t> numbers;
	for (const CLexeme* const lexeme : word.Model->Lexemes)
		numbers.push_back(lexeme->GetNumber());
	return numbers;
}

// The word holds indices into the classes of its model; the views need the numbers of the classes.
CSentenceArray<std::int32_t> listViewedClasses(const CGenericConstituent& word)
{
	CSentenceArray<std::int32_t> numbers;
	for (const int index : word.LexicalClasses)
		numbers.push_back(word.Model->GetClass(index).GetNumber());
	return numbers;
}

// The views of one kind that the rough constituents of a sentence get.
template <class TView>
class CViewsOfWords {
public:
	// The table starts with a null pointer for each constituent and is indexed by identifier, so
	// identifiers must stay below the count.
	CViewsOfWords(const CGenericConstituentsGraph& graph, const CSentenceOfWords& words)
		: graph(graph), converter(words.Converter), sentence(*words.Sentence), views(graph.ConstituentCount())
	{
	}

protected:
	const CGenericConstituentsGraph& graph;
	const CSemanticSentenceCoordsConverter& converter;
	CSemanticSentenceImpl& sentence;
	CArray<TView*> views; // by identifier; none for a constituent without

	bool isInSentence(int position) const
	{
		return position >= converter.GetFirstWord() && position <= converter.GetLastWord();
	}
	// Both ends of the core must be words of the sentence. A word with a core is also checked by
	// its text, because its first arc could reach beyond the borders of the sentence.
	bool IsGenericConstituentInSentence(const CGenericConstituent& word) const
	{
		return isInSentence(word.CoreBegin) && isInSentence(word.CoreEnd) &&
		       (!word.HasCore() ||
		        (word.GetFirstArc().Begin >= converter.GetBegin() && word.GetFirstArc().End <= converter.GetEnd()));
	}

	// None for one that is impossible, lies outside, or has its view.
	template <class TViews>
	TView* addView(const CGenericConstituent& word, TViews& owner)
	{
		// Refusing a word that already has its view lets a caller offer the same word twice, as
		// the intermediate export does.
		if (!word.IsAlive() || !IsGenericConstituentInSentence(word) || views[word.Id] != nullptr)
			return nullptr;
		// The owner holds the view through a pointer, so the address noted in the table stays good
		// while the owner grows.
		TView& view = keep(owner, makeView<TView>());
		view.Id = word.Id;
		view.LogBegin = converter.ToSentenceWord(word.CoreBegin);
		view.LogEnd = converter.ToSentenceWord(word.CoreEnd);
		// Without a core there is no first arc to ask, and the text range keeps its initial
		// values.
		if (word.HasCore()) {
			view.TextBegin = converter.ConvertBegin(word.GetFirstArc().Begin);
			view.TextEnd = converter.ConvertEnd(word.GetFirstArc().End);
		}
		if (word.Model->Paradigm != nullptr)
			view.SyntParadigm = word.Model->Paradigm->GetNumber();
		view.NGrammsQuality = word.NGrammsQuality.Units();
		return views[word.Id] = &view;
	}

	// The graphs fill their caches while they are asked, so the heap of sentences is current for a moment only.
	template <class TOther>
	static std::unique_ptr<TOther> makeView()
	{
		const CSentenceHeapScope sentenceHeap;
		return std::make_unique<TOther>();
	}
	static void addMember(CDynamicBitSet& ofView, int number)
	{
		// The set belongs to a view and may grow here, so it needs the heap of sentences just as
		// the view itself did.
		const CSentenceHeapScope sentenceHeap;
		ofView.Add(number);
	}
	template <class TViews, class TOther>
	static TOther& keep(TViews& owner, std::unique_ptr<TOther> view)
	{
		// The owner may hold a base type; the caller gets back the type that it made.
		return static_cast<TOther&>(*owner.emplace_back(std::move(view)));
	}
};

// --- Rough analysis

class CGenericViews : public CViewsOfWords<CGenericConstituentImpl> {
public:
	using CViewsOfWords::CViewsOfWords;

	void ExportGenericConstituentsView()
	{
		for (const CGenericConstituent* const word : graph.Constituents) {
			if (CGenericConstituentImpl* const view = addView(*word, sentence.GenericConstituents))
				fill(*word, *view);
		}
	}

	void ExportGenericTreeLinksView(const CIntermediateConstituentsGraph& intermediate)
	{
		// Both collections must be complete before the first link is made, since
		// CreateGenericTreeLink reads flags and qualities from them.
		collectUseInMiniGraph(intermediate);
		collectUseInIntermediateGraph(intermediate);
		for (const CGenericConstituent* const parent : graph.Constituents) {
			for (const int child : parent->Children) {
				// Only links with a view at both ends are exported, so the functions below can use
				// the two views without a test.
				if (views[parent->Id] != nullptr && views[child] != nullptr)
					ExportGenericChildLinks(*parent, graph.GetConstituent(child));
			}
		}
	}

private:
	// What the later graphs made of a link. The quality stays empty until a mini arc uses the
	// link, so that the first one found is taken however bad it is.
	struct CUse {
		std::uint32_t Flags = 0;
		std::optional<CQuality> BestMiniTree;
	};
	// By parent, child and surface slot: the slots of a model that share one are a single link for hosts.
	CSortedMap<std::tuple<int, int, std::uint16_t>, CUse> genericViewMap;

	static void fill(const CGenericConstituent& word, CGenericConstituentImpl& view)
	{
		// The rough graph has one mark for sentences, which fills both fields.
		view.IsOfSentence = view.IsOfMainSentence = word.IsSentence;
		view.IsOfBrackets = word.IsBracketed();
		// Sorted, so that the order doesn't depend on that in the model.
		std::ranges::sort(view.LexicalClasses = listViewedClasses(word));
		std::ranges::sort(view.Lexemes = listViewedLexemes(word));
		// A word may match several items with the same template identifier; the first match stands
		// for them.
		for (const CEllipsisMatch& match : word.EllipsisTemplates) {
			if (std::ranges::count(view.EllipsisTemplates, getTemplateIdOf(*match.Item),
			                       &SembraEngine::CEllipsisTemplateMatch::Template) == 0)
				view.EllipsisTemplates.push_back(viewEllipsisMatch(match));
		}
	}

	// The graphs may have tried other ends for the sentence. A child that reaches beyond the chosen ones doesn't count.
	auto positionsInSentence(int first, int last) const
	{
		// With the sentence at words 3 to 7, a child at 5 to 9 yields 5, 6 and 7. One at 8 to 9
		// yields nothing: the end is kept from falling below the begin, which would make the range
		// invalid.
		const int begin = std::max(first, converter.GetFirstWord());
		return std::views::iota(begin, std::max(begin, std::min(last, converter.GetLastWord()) + 1));
	}

	// The margin of a position is narrower than that of the whole by what the best tree through it loses.
	void collectUseInMiniGraph(const CIntermediateConstituentsGraph& intermediate)
	{
		const CMiniConstituent* const root = intermediate.RootMiniConstituent;
		// Without a root the margin of the whole counts as zero.
		const CQuality wholeMargin = root != nullptr ? root->QualityMargins[root->CoreEnd] : CQuality();
		CArray<CMiniConstituent*> minis;
		intermediate.GetAllMiniConstituents(minis);
		for (const CMiniConstituent* const mini : minis) {
			if (mini == root)
				continue;
			for (const int position : positionsInSentence(mini->FirstPosition, mini->LastPosition)) {
				for (const CMiniArc& arc : mini->Arcs[position]) {
					// The quality of the best tree that uses this arc. With a margin of -10 for
					// the whole, -6 for the position, an arc of -3 and a best way to the core of
					// -2, it is -10 + 6 - 3 + 2 = -5: the position loses 4, and this arc is 1
					// worse than the best one. A margin that isn't negative marks the arc as
					// impossible.
					const CQuality margin = mini->QualityMargins[position];
					const CQuality quality =
						margin < CQuality() ? wholeMargin - margin + arc.Quality - mini->BestToCoreQualities[position]
											: ImpossibleQuality;
					CUse& use = useOf(*mini->GenericConstituent, *arc.Child->GenericConstituent, *arc.SurfaceSlot);
					use.Flags |= CGenericTreeLinkImpl::InMiniGraph;
					// One link can occur at several positions and in several mini constituents;
					// the best quality wins.
					use.BestMiniTree = std::max(use.BestMiniTree.value_or(quality), quality);
				}
			}
		}
	}

	void collectUseInIntermediateGraph(const CIntermediateConstituentsGraph& intermediate)
	{
		CArray<CIntermediateConstituent*> parents;
		intermediate.GetAllConstituents(parents);
		for (const CIntermediateConstituent* const parent : parents) {
			for (const int position : positionsInSentence(parent->GetBegin(), parent->GetEnd())) {
				for (const CConstituentFragment* const fragment : parent->GetOutgoing(position)) {
					// The range above checks only where a fragment begins, so its end is tested
					// here.
					if (isInSentence(fragment->End)) {
						useOf(*parent->Constituent, fragment->GetRoughChild(), *fragment->Link).Flags |=
							CGenericTreeLinkImpl::InIntermediateGraph;
					}
				}
			}
		}
	}

	CUse& useOf(const CGenericConstituent& parent, const CGenericConstituent& child, const CGenericChildSlot& slot)
	{
		// Asking for an unknown link creates an empty entry. A link that neither graph has used
		// therefore gets no flags and quality zero.
		return genericViewMap[{parent.Id, child.Id, slot.GetSlotNumber()}];
	}

	// The best for each surface slot, the highest slot first.
	void ExportGenericChildLinks(const CGenericConstituent& parent, const CGenericConstituent& child)
	{
		const auto rate = [&](const CGenericChildSlot& slot) {
			return parent.CalculateAttachmentQuality(child, slot).TotalQuality;
		};
		// Sorted by surface slot number, which gives the order in which the links are created.
		CSortedMap<std::uint16_t, const CGenericChildSlot*> bestSlots;
		for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
			if (!parent.IsAttached(child.Id, slot.Index))
				continue;
			const CGenericChildSlot*& best = bestSlots[slot.GetSlotNumber()];
			// On equal quality the later slot of the model wins.
			if (best == nullptr || rate(slot) >= rate(*best))
				best = &slot;
		}
		for (const auto& [number, slot] : std::views::reverse(bestSlots))
			CreateGenericTreeLink(parent, child, *slot);
	}

	void CreateGenericTreeLink(const CGenericConstituent& parent, const CGenericConstituent& child,
	                           const CGenericChildSlot& slot)
	{
		CGenericTreeLinkImpl& link = keep(sentence.GenericTreeLinks, makeView<CGenericTreeLinkImpl>());
		link.Parent = views[parent.Id];
		link.Child = views[child.Id];
		// The parent only refers to the link; the sentence owns it.
		link.Parent->ChildLinks.push_back(&link);
		link.SurfaceSlot = slot.GetSlotNumber();
		link.Qualities = viewLinkQuality(parent.CalculateAttachmentQuality(child, slot));
		const CUse& use = useOf(parent, child, slot);
		link.UsageFlags = use.Flags;
		link.BestMiniTreeQuality = use.BestMiniTree.value_or(CQuality()).Units();

		// The key uses the index of the slot in the model, not its surface number, so only the use
		// by the chosen slot counts.
		const auto used = parent.EllipsisTemplateUse.find(PairKey(child.Id, slot.Index));
		if (used == parent.EllipsisTemplateUse.end())
			return;
		for (const CEllipsisTemplateItem* const item : used->second) {
			const TObjectId id = getTemplateIdOf(*item);
			// A recorded use counts only while one side still has the match: the parent for the
			// group that the item belongs to, or the child for the item itself.
			const bool isMatched =
				parent.AnyEllipsisMatch([&](const auto& group) { return &group == item->GetParentGroup(); }) ||
				child.AnyEllipsisMatch([&](const auto& own) { return &own == item; });
			// Several items can lead to the same template, which is listed once.
			if (isMatched)
				AddOnce(link.EllipsisTemplates, id);
		}
	}
};

// --- Intermediate analysis

std::uint32_t viewConjunctionFlags(CConjunctSides possible, CConjunctSides required)
{
	using enum CIntermediateFragmentImpl::TFlag;
	// Each side is 0 or 1, so a product is either the flag or nothing. The four flags can be
	// shifted as a block, as ExportArc does for the homogeneous ones.
	return possible.Left * LeftPossible | required.Left * LeftRequired | possible.Right * RightPossible |
	       required.Right * RightRequired;
}

class CIntermediateViews : public CViewsOfWords<CIntermediateConstituentImpl> {
public:
	// The base class works on the rough graph, so the table of views goes by rough identifiers
	// here, too.
	CIntermediateViews(const CIntermediateConstituentsGraph& intermediate, const CSentenceOfWords& words)
		: CViewsOfWords(intermediate.GenericGraph, words), intermediate(intermediate)
	{
	}

	// Those that the graph has built come first.
	void ExportIntermediateConstituentsView()
	{
		CArray<CIntermediateConstituent*> built;
		intermediate.GetAllConstituents(built);
		for (const CIntermediateConstituent* const constituent : built)
			FillIntermediateConstituent(*constituent->Constituent);
		// Adds the words that the first loop has not met; for the others addView answers null.
		for (const CGenericConstituent* const word : graph.Constituents)
			FillIntermediateConstituent(*word);
	}

	// On each side from the outside inwards. The inside of brackets counts as left.
	void ExportIntermediateFragmentsView()
	{
		for (const auto& view : sentence.IntermediateConstituents) {
			// The words that were added only from the rough graph have no intermediate
			// constituent, and so no fragments.
			const CIntermediateConstituent* const parent = intermediate.FindConstituent(view->GetId(), nullptr);
			if (parent == nullptr)
				continue;
			const int coreEnd = parent->Constituent->CoreEnd;
			// With a parent from 2 to 8 and its core ending at 5, this takes the fragments that
			// begin at 2, 3 and 4, and the second loop those that end at 8, 7 and 6.
			for (int position = parent->GetBegin(); position < coreEnd; ++position) {
				for (const CConstituentFragment* const fragment : parent->GetOutgoing(position))
					ExportArc(*fragment);
			}
			for (int position = parent->GetEnd(); position > coreEnd; --position) {
				for (const CConstituentFragment* const fragment : parent->GetIncoming(position)) {
					// A fragment that begins before the end of the core was already exported by
					// the first loop.
					if (fragment->Begin >= coreEnd)
						ExportArc(*fragment);
				}
			}
		}
	}

private:
	const CIntermediateConstituentsGraph& intermediate;

	void FillIntermediateConstituent(const CGenericConstituent& word)
	{
		CIntermediateConstituentImpl* const view = addView(word, sentence.IntermediateConstituents);
		if (view == nullptr)
			return;
		using enum CIntermediateConstituentImpl::TFlag;
		// As in the rough views, one mark of the word sets both sentence flags.
		view->Flags = word.IsBracketed() * Bracketed | word.IsSentence * (Sentence | MainSentence);
		view->LexicalClasses = listViewedClasses(word);
		// All matches are kept in their order, without dropping repeated templates, because the
		// sets filled by CollectEllipsisTemplates hold indices into this list.
		std::ranges::transform(word.EllipsisTemplates, std::back_inserter(view->EllipsisTemplates), viewEllipsisMatch);
		view->ConstituentQualityInGraph = word.LexicalQuality.Units();
	}

	void ExportArc(const CConstituentFragment& arc)
	{
		const CGenericConstituent &parent = arc.GetRoughParent(), &child = arc.GetRoughChild();
		const CFragmentStatistics* const rated =
			intermediate.FindSlotStatistics({parent.Id, child.Id, arc.Link->GetSlotNumber(), arc.Begin, arc.End});
		// Tested before the link is looked up, so that no link is made for an arc that is then
		// dropped. The parent needs no test, because the caller goes through the views of parents.
		if (views[child.Id] == nullptr || rated == nullptr || !isInSentence(arc.Begin) || !isInSentence(arc.End))
			return;
		CIntermediateTreeLinkImpl& link = findOrCreateLink(parent, child, *arc.Link);
		auto& fragment = keep(sentence.IntermediateFragments, makeView<CIntermediateFragmentImpl>());
		fragment.AttachTo(link);
		fragment.LogBegin = converter.ToSentenceWord(arc.Begin);
		fragment.LogEnd = converter.ToSentenceWord(arc.End);
		fragment.BestPathQuality = rated->ArcQuality.Units();
		// The quality of the arc without that of the attachment: -7 for the arc and -5 for the
		// attachment leave -2.
		fragment.FragmentQuality = (rated->ArcQuality - rated->AttachmentQuality).Units();
		fragment.FragmentPunctuationQuality =
			intermediate.EstimateFragmentQuality(parent, *arc.Link, child, arc.Begin, arc.End).Units();
		fragment.BestPathToParentCoreQuality = rated->BestPathQuality.Units();
		fragment.MinQuality = rated->Threshold.Units();

		const CFragmentConjunctionFlags flags =
			intermediate.GetFragmentConjunctionFlags(arc.Parent, *arc.Child, arc.Link, arc.Begin, arc.End);
		// The homogeneous flags use the same four bits, moved up so that both groups fit into one
		// number.
		fragment.ConjunctionFlags = viewConjunctionFlags(flags.Possible, flags.Required) |
		                            viewConjunctionFlags(flags.HomogeneousPossible, flags.HomogeneousRequired)
		                                << CIntermediateFragmentImpl::HomogeneousShift;
	}

	CIntermediateTreeLinkImpl& findOrCreateLink(const CGenericConstituent& parent, const CGenericConstituent& child,
	                                            const CGenericChildSlot& slot)
	{
		const std::uint16_t number = slot.GetSlotNumber();
		// Fragments with the same parent, child and surface slot share one link, so the qualities
		// of the link are computed once.
		if (auto* const known = sentence.FindIntermediateTreeLink(*views[parent.Id], *views[child.Id], number))
			return static_cast<CIntermediateTreeLinkImpl&>(*known);
		std::unique_ptr<CIntermediateTreeLinkImpl> made = makeView<CIntermediateTreeLinkImpl>();
		// The reference stays valid after the move below, since only the ownership of the link
		// changes hands.
		CIntermediateTreeLinkImpl& link = *made;
		link.Parent = views[parent.Id];
		link.Child = views[child.Id];
		link.SurfaceSlot = number;
		link.Qualities = viewLinkQuality(parent.CalculateAttachmentQuality(child, slot));
		// Has to follow the assignment of the surface slot, which it uses to select the records.
		CollectEllipsisTemplates(parent, child, link);
		sentence.AddIntermediateTreeLink(std::move(made));
		return link;
	}

	// The child is a member of one of the parent's groups, or stands for a group itself.
	static void CollectEllipsisTemplates(const CGenericConstituent& parent, const CGenericConstituent& child,
	                                     CIntermediateTreeLinkImpl& link)
	{
		// Looks through the records of one side for items that refer to the other, the restored
		// word, and serve this surface slot. The binary search relies on the slots of an item
		// being in ascending order. What is stored is the index of the match in the restored
		// word's list.
		const auto collect = [&](const CGenericConstituent& restored, const CGenericConstituent& other, auto groupOf,
		                         CDynamicBitSet& served) {
			for (const auto& [item, id] : other.SlotRecords) {
				if (id != restored.Id || !std::ranges::binary_search(item->GetSurfaceSlots(), link.SurfaceSlot))
					continue;
				for (int index = 0; index < std::ssize(restored.EllipsisTemplates); ++index) {
					if (restored.EllipsisTemplates[index].Item == groupOf(item))
						addMember(served, index);
				}
			}
		};
		using CItem = CEllipsisTemplateItem;
		// An item whose core is omitted gives null here, which equals the item of no match, so it
		// adds nothing for the parent.
		collect(
			parent, child, [](const CItem* item) { return item->HasOmittedCore() ? nullptr : item->GetParentGroup(); },
			link.ParentEllipsisTemplates);
		collect(
			child, parent, [](const CItem* item) { return item; }, link.ChildEllipsisTemplates);
	}
};

// --- Ellipsis

// Of the forms that its text may be, as far as they are forms of its lexemes.
CSentenceArray<TGrammeme> listGrammemesOfSegments(const CGenericModel& model)
{
	CGrammarValueSet united;
	// The active arcs are a mask of bits: 5 stands for the arcs 0 and 2. Only the first 32 arcs
	// are looked at.
	for (int index = 0; index < model.Arcs.size() && index < 32; ++index) {
		if ((model.ActiveArcs >> index & 1) == 0)
			continue;
		for (const CGrammarValueSet& value : model.Arcs[index]->GrammarValueSets) {
			const auto fits = [&](const CLexeme* lexeme) { return LexemeFitsGrammarValueSet(*lexeme, value); };
			// One fitting lexeme is enough for the whole value to be united with the others.
			if (std::ranges::any_of(model.Lexemes, fits))
				united.Unite(value);
		}
	}
	CSentenceArray<TGrammeme> grammemes;
	// Nothing fitted, so there are no categories to go through.
	if (united.IsNull())
		return grammemes;
	for (const TGrammarCategory category : united.GetCategoryTable().GetCategories()) {
		for (TGrammeme grammeme = united.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
		     grammeme = united.GetNextGrammemeInCategory(grammeme))
			grammemes.push_back(grammeme);
	}
	return grammemes;
}

class CEllipsisViews : public CViewsOfWords<CMatchedEllipsisTemplateConstituentImpl> {
public:
	using CViewsOfWords::CViewsOfWords;

	void ExportMatchedEllipsisTemplateConstituentsView()
	{
		for (const CGenericConstituent* const word : graph.Constituents) {
			if (auto* const view = addView(*word, sentence.MatchedEllipsisTemplateConstituents))
				FillMatchedEllipsisTemplateConstituent(*word, *view);
		}
	}

	void ExportMatchedEllipsisTemplatesView()
	{
		CArray<const CEllipsisTemplateItem*> groups;
		graph.GetMatchedEllipsisTemplates(groups);
		// Ordered by template identifier; groups with the same one keep the order in which the
		// graph gave them.
		std::ranges::stable_sort(groups, {}, [](const auto* group) { return getTemplateIdOf(*group); });
		for (const CEllipsisTemplateItem* const group : groups)
			CreateMatchedEllipsisTemplate(*group, *graph.MatchedEllipsisTemplates.Find(group));
	}

private:
	static void FillMatchedEllipsisTemplateConstituent(const CGenericConstituent& word,
	                                                   CMatchedEllipsisTemplateConstituentImpl& view)
	{
		view.Lexemes = listViewedLexemes(word);
		// Unlike the rough view, this one keeps only the identifiers of the templates, each of
		// them once.
		for (const CEllipsisMatch& match : word.EllipsisTemplates) {
			if (std::ranges::count(view.EllipsisTemplates, getTemplateIdOf(*match.Item)) == 0)
				view.EllipsisTemplates.push_back(getTemplateIdOf(*match.Item));
		}
		view.LexicalSegmentGrammemes = listGrammemesOfSegments(*word.Model);
		for (const int child : word.Children) {
			// The totals may be shorter than the range of identifiers; a child beyond their end
			// gets the impossible quality.
			view.LinkQualities[child] =
				(child < std::ssize(word.BestChildTotals) ? word.BestChildTotals[child] : ImpossibleQuality).Units();
		}
	}

	// False when the template needs some, and none of them is left.
	bool listNeighbours(const CDynamicBitSet& ids, CMatchedEllipsisTemplateImpl::CConstituents& neighbours) const
	{
		// Neighbours without a view are outside the sentence or no longer alive, and are skipped.
		for (const int id : ids) {
			if (views[id] != nullptr)
				neighbours.push_back(views[id]);
		}
		// If neighbours 4 and 9 are recorded, one with a view is enough. An empty record asks for
		// none and passes.
		return ids.IsEmpty() || !neighbours.empty();
	}

	// Looks for a living constituent whose core is just this one word and which still matches the
	// group. The positions in the record alone don't tell whether such a word is left.
	bool isRestoredAt(const CEllipsisTemplateItem& group, int position) const
	{
		return std::ranges::any_of(graph.Constituents, [&](const CGenericConstituent* word) {
			return word->CoreBegin == position && word->CoreEnd == position && word->IsAlive() &&
			       word->AnyEllipsisMatch([&](const auto& item) { return &item == &group; });
		});
	}

	void CreateMatchedEllipsisTemplate(const CEllipsisTemplateItem& group, const CEllipsisGroupRecord& record)
	{
		std::unique_ptr<CMatchedEllipsisTemplateImpl> view = makeView<CMatchedEllipsisTemplateImpl>();
		// Works with positions of the graph, while the view stores its results under sentence
		// coordinates.
		const CEllipsisNeighboursCalculator calculator(graph);
		for (const int position : record.Positions) {
			if (!isInSentence(position) || !isRestoredAt(group, position))
				continue;
			const int coord = converter.ToSentenceWord(position);
			addMember(view->Coords, coord);
			view->NeighboursQualities[coord] = calculator.CalculateQuality(position, group).Units();
			view->PunctuationQualities[coord] = calculator.GetPunctuationQuality(position, group).Units();
		}
		// Nothing is exported when no position is left or a side has lost all its recorded
		// neighbours. The unfinished view is then freed with its pointer, because the sentence
		// takes it over only at the end.
		if (view->Coords.IsEmpty() || !listNeighbours(record.LeftConstituents, view->Left) ||
		    !listNeighbours(record.RightConstituents, view->Right))
			return;
		view->EllipsisTemplate = getTemplateIdOf(group);
		view->EllipsisQuality = group.GetTemplate().GetQuality();
		view->Lexeme = group.GetLexeme() != nullptr ? group.GetLexeme()->GetNumber() : UndefinedLexeme;
		// Asked with UndefinedLexeme as well when the group has no lexeme.
		view->LexemeQuality = graph.QualityCalculator.Statistics().Frequencies.GetEllipsisQuality(view->Lexeme).Units();
		sentence.MatchedEllipsisTemplates.push_back(std::move(view));
	}
};

} // namespace

void ExportAnalysisViews(const CExportSettings& settings, const CPreciseConstituent& root,
                         const CSentenceOfWords& words)
{
	const CGenericConstituentsGraph& graph = root.GetGenericGraph();
	// Asked for only by the first two exports, so a tree without an intermediate constituent can
	// still have its ellipsis templates exported.
	const auto getIntermediateGraph = [&]() -> const CIntermediateConstituentsGraph& {
		Verify(root.IntermediateConstituent != nullptr, "a tree doesn't know the graph that it comes from");
		return *root.IntermediateConstituent->Graph;
	};
	if (settings.ExportGenericConstituents) {
		// Each export has its own object, because its table holds views of one kind only. Within a
		// block the constituents must come before whatever refers to them.
		CGenericViews views(graph, words);
		views.ExportGenericConstituentsView();
		views.ExportGenericTreeLinksView(getIntermediateGraph());
	}
	if (settings.ExportIntermediateConstituents) {
		CIntermediateViews views(getIntermediateGraph(), words);
		views.ExportIntermediateConstituentsView();
		views.ExportIntermediateFragmentsView();
	}
	if (settings.ExportMatchedEllipsisTemplates) {
		// The ellipsis views read records that the graph keeps only with this setting, so it must
		// have been on when the graph was built.
		Verify(graph.KeepEllipsisDetails, "the rough graph has not kept its ellipsis templates");
		CEllipsisViews views(graph, words);
		views.ExportMatchedEllipsisTemplateConstituentsView();
		views.ExportMatchedEllipsisTemplatesView();
	}
}
