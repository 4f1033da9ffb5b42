/*
 * Turns semantic sentences into words of one fragment, with lexical classes and links from child
 * to parent. AddSentence notes where the sentence begins in the joined text and starts a
 * converter, which walks the trees once for each group of structures and creates words through
 * AddWord. Words are keyed by their place, so groups and alternatives add to the same word instead
 * of doubling it. The constituents behind a word are kept in a list parallel to the word ids, and
 * later steps rely on that match.
 */
#include "services/parallel/LinearizedSentences.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/Lexeme.h"
#include "services/parallel/ProformSubstitution.h"

using namespace LinearizedSemanticStructure;
using namespace SembraEngine;

namespace {

// Walks a sentence and makes a word of each node. The ways to understand the sentence share their words, and so do the
// places of a word that stands in several.
class CSemanticSentenceToLinearizedStructureConverter {
public:
	// Term matches are indexed before the walk, because the links that the walk creates look them
	// up by constituent and by tree link.
	CSemanticSentenceToLinearizedStructureConverter(const ISemanticSentence& sentence, CLinearizedSentences& result)
		: sentence(sentence), dictionary(result.Fragment->Dictionary), result(result), substitution(sentence)
	{
		for (int i = 0; i < sentence.GetCollocationMatchesCount(); ++i) {
			ISemanticCollocationMatch& match = sentence.GetCollocationMatch(i);
			if (match.GetType() == TCollocationType::Term)
				collectTermItems(match.GetRootItem());
		}
	}

	// By groups of structures in which the same links hold.
	void ConvertStructures()
	{
		// Structures 0 to 3 with links A in {0, 1} and B in {1, 2} give the groups {1}, {0}, {2}
		// and {3}: the first pass takes A and then B, the second only A, the third only B, the
		// last none.
		CDynamicBitSet remaining = CDynamicBitSet::Full(sentence.GetStructuresCount());
		CProformSubstitution::CLinks chosen;
		do {
			CDynamicBitSet group = remaining;
			chosen.clear();
			for (const ISemanticNonTreeLink* const link : substitution.GetLinks()) {
				// A link that misses the group is left out, and the others narrow the group to
				// their structures. So the group can't become empty here, and each pass takes
				// something from the remaining structures.
				if (!group.Intersects(link->GetStructureNumbers()))
					continue;
				group.Intersect(link->GetStructureNumbers());
				chosen.push_back(link);
			}
			// Must come before the walk, which asks the substitution for the owner of each core
			// and for what has moved.
			substitution.ResolveSubstitutions(chosen);
			convertRoots(group);
			remaining.Subtract(group);
		} while (!remaining.IsEmpty());
	}

private:
	using CItems = CArray<const CCollocationItem*>;

	// A constituent in the place where the walk has met it.
	struct CConstituentVisit {
		const ISemanticConstituent& Constituent;
		CWord* Word = nullptr;            // once it has links
		// Indices into the word's classes. Other constituents may have added more classes to the
		// same word, and links must not use those.
		CShortArray<int, 8> Classes = {}; // those of the word that the constituent may mean
	};

	const ISemanticSentence& sentence;
	const CSemanticDictionary& dictionary;
	CLinearizedSentences& result;
	CProformSubstitution substitution;
	// Lives through all groups of the sentence, while visited is emptied for each group.
	CHashMap<std::uint64_t, CWord*> words;
	CHashSet<const ISemanticConstituent*> visited;
	CHashMap<const ISemanticConstituent*, CItems> termItems;
	CHashMap<const ISemanticTreeLink*, CItems> termLinks;

	// ==== Terms

	template <class TObject>
	static std::span<const CCollocationItem* const> itemsOf(const CHashMap<const TObject*, CItems>& items,
	                                                        const TObject& object)
	{
		const auto found = items.find(&object);
		return found != items.end() ? std::span<const CCollocationItem* const>(found->second)
		                            : std::span<const CCollocationItem* const>();
	}

	void collectTermItems(const ISemanticCollocationItemMatch& match)
	{
		// An item that can't be resolved is left out together with the matches below it.
		const auto* const item = ResolveObjectId<CCollocationItem>(&dictionary.Header(), match.GetTemplateItem());
		if (item == nullptr)
			return;
		// The root of a term is tied to its constituents directly. Other items are reached through
		// the tree links that lead to them, and the link is noted as well as its child.
		if (item->IsRoot()) {
			for (int i = 0; i < match.GetConstituentCount(); ++i)
				AddOnce(termItems[&match.GetConstituent(i)], item);
		}
		for (int i = 0; i < match.GetTreeLinkCount(); ++i) {
			const ISemanticTreeLink& link = match.GetTreeLink(i);
			AddOnce(termLinks[&link], item);
			AddOnce(termItems[&link.GetChild()], item);
		}
		for (int i = 0; i < match.GetChildItemCount(); ++i)
			collectTermItems(match.GetChildItem(i));
	}

	// Whether the child belongs to the term too, directly below the item.
	bool isTermChild(const ISemanticConstituent& parent, int child, const CCollocationItem* item) const
	{
		// All alternatives of the place are checked, so one alternative inside the term is enough
		// to count the whole place as part of it.
		for (int i = 0; i < parent.GetChildLinkCount(child); ++i) {
			for (const CCollocationItem* const part : itemsOf(termLinks, parent.GetChildLink(child, i))) {
				if (part->GetParent() == item)
					return true;
			}
		}
		return false;
	}

	// ==== The walk

	void convertRoots(const CDynamicBitSet& structures)
	{
		// The same constituent may lead to other words under other substitutions, so each group
		// walks its trees afresh.
		visited.clear();
		for (int i = 0; i < sentence.GetStructureRootsCount(); ++i) {
			const ISemanticConstituent& root = sentence.GetStructureRoot(i);
			if (!root.SharesStructureWith(structures))
				continue;
			CWord& word = getWordForCore(coreOf(root));
			// Classes come with the first link, so a word that has some was already linked in an
			// earlier walk and is not marked as a root here.
			if (word.LexicalClasses().empty()) {
				Verify(!word.IsSubstitutedProform, "the root of a sentence is only understood");
				word.IsRoot = true;
			}
			CConstituentVisit visit = {root};
			visitConstituent(visit);
		}
	}

	void visitConstituent(CConstituentVisit& visit)
	{
		// A constituent shared by several parents is walked once, but each parent still gets its
		// own link to it in convertChild.
		if (!visited.insert(&visit.Constituent).second)
			return;
		// The set holds distinct constituents, so more of them than the sentence has means that a
		// link led to a foreign one.
		Verify(std::ssize(visited) <= sentence.GetConstituentsCount(), "a tree leads out of its sentence");
		for (int child = 0; child < visit.Constituent.GetChildAlternativeCount(); ++child) {
			for (int i = 0; i < visit.Constituent.GetChildLinkCount(child); ++i)
				convertChild(visit, child, visit.Constituent.GetChildLink(child, i));
		}
	}

	void convertChild(CConstituentVisit& parent, int place, const ISemanticTreeLink& link)
	{
		const std::optional<TSurfaceSlotType> type = GetSurfaceSlotType(link, dictionary);
		// Such children are dropped with all that hangs below them, since the return comes before
		// the visit.
		if (type == TSurfaceSlotType::Grammar || type == TSurfaceSlotType::Idiomatic)
			return;
		CConstituentVisit child = {link.GetChild()};
		// The subtree is walked before the link itself is judged, so links further down are made
		// even if this one is left out below.
		visitConstituent(child);
		if (substitution.HasMoved(coreOf(child.Constituent)) ||
		    (!type && link.GetSemanticSlot() == UndefinedSemanticSlot))
			return;
		// Classes are gathered only for words that take part in a link. A word without links
		// therefore stays without classes.
		collectClasses(parent);
		collectClasses(child);
		// Parent and child may share a word through their place or a substitution, and a word must
		// not become its own parent.
		if (parent.Word == child.Word)
			return;
		addLinks(parent, nullptr, child, nullptr, link.GetSemanticSlot());
		addTermLinks(parent, place, child, link);
	}

	void collectClasses(CConstituentVisit& visit)
	{
		// A parent comes here once for each child, but its classes are gathered the first time
		// only.
		if (visit.Word != nullptr)
			return;
		const ISemanticCore& core = coreOf(visit.Constituent);
		visit.Word = &getWordForCore(core);
		addWordConstituents(*visit.Word, visit.Constituent);
		for (const std::int32_t meaning : core.GetLexicalVariants()) {
			const int index = visit.Word->AddLexicalClass(dictionary.GetClass(meaning));
			// Two meanings may lead to the same class, and a repeated index would repeat its
			// links.
			AddOnce(visit.Classes, index);
		}
	}

	// What has moved away stands before the place that it has left.
	void addWordConstituents(const CWord& word, const ISemanticConstituent& constituent)
	{
		// The list starts with the constituent itself and is read backwards, so the moved
		// controllers that were appended come before it.
		CLinearizedSentences::CConstituents constituents = {&constituent};
		substitution.AddMovedControllers(constituent, constituents);
		for (const ISemanticConstituent* const each : std::views::reverse(constituents))
			result.AddWordConstituent(word, *each);
	}

	// ==== Links. With an item a word is meant as that part of a term.

	static int getClassIndex(CWord& word, int classIndex, const CCollocationItem* item)
	{
		// As part of a term the word gets a further class entry with the item. The plain entry
		// stays, so both readings exist side by side.
		return item == nullptr ? classIndex : word.AddLexicalClass(word.LexicalClasses()[classIndex].Class, item);
	}

	static void addLinks(CConstituentVisit& parent, const CCollocationItem* parentItem, CConstituentVisit& child,
	                     const CCollocationItem* childItem, std::uint16_t semanticSlot)
	{
		// All pairs are linked: two classes of the child and three of the parent give six calls.
		for (const int childClass : child.Classes) {
			for (const int parentClass : parent.Classes) {
				child.Word->AddParentLink(parent.Word,
				                          {getClassIndex(*parent.Word, parentClass, parentItem),
				                           getClassIndex(*child.Word, childClass, childItem), semanticSlot});
			}
		}
	}

	void addTermLinks(CConstituentVisit& parent, int place, CConstituentVisit& child, const ISemanticTreeLink& link)
	{
		// Here the child is the root of a term and the parent is seen from outside, so the parent
		// keeps its plain class and the link its semantic slot.
		for (const CCollocationItem* const item : itemsOf(termItems, child.Constituent)) {
			if (item->IsRoot())
				addLinks(parent, nullptr, child, item, link.GetSemanticSlot());
		}
		// Here the link lies inside the term. Both ends are meant as its parts, and the semantic
		// slot is left undefined.
		for (const CCollocationItem* const item : itemsOf(termLinks, link)) {
			if (!item->IsRoot())
				addLinks(parent, item->GetParent(), child, item, UndefinedSemanticSlot);
		}
		// Here the parent is part of a term and the child is not. If R is the parent's item and
		// the child stands for an item directly below R, the loop above has linked them and R is
		// skipped; another child is linked to R with its real slot.
		for (const CCollocationItem* const item : itemsOf(termItems, parent.Constituent)) {
			if (!isTermChild(parent.Constituent, place, item))
				addLinks(parent, item, child, nullptr, link.GetSemanticSlot());
		}
	}

	// ==== Words

	static const ISemanticCore& coreOf(const ISemanticConstituent& constituent)
	{
		Verify(constituent.GetCore() != nullptr, "a constituent has no core");
		return *constituent.GetCore();
	}

	// Cores have one word if they stand at the same place. A bracketed construction is no word at its place, and what
	// has no width is only the same as itself.
	static std::uint64_t getWordKey(const ISemanticCore& core)
	{
		// The second number goes through an unsigned type, because a negative one would otherwise
		// fill the upper half with ones and wipe out the first.
		const auto combine = [](std::int32_t first, std::int32_t second) {
			return static_cast<std::uint64_t>(first) << 32 | static_cast<std::uint32_t>(second);
		};
		const int begin = core.GetLogBegin();
		const int end = core.GetLogEnd();
		if (core.IsSubstitutedProform())
			return combine(-1, core.GetGenericId());
		// A bracketed core from 3 to 7 gets (7, 3) and a plain one (3, 7), so the two have
		// different words.
		if (core.IsBracketed())
			return combine(end, begin);
		// At position 5 a core without width and with id 2 gets (5, -3). The complement of an id
		// from 0 up is negative and can't be taken for an end.
		return combine(begin, begin < end ? end : ~core.GetGenericId());
	}

	CWord& getWordForCore(const ISemanticCore& core)
	{
		// The owner decides which word it is and where it stands, the speller what text it shows.
		// Without the owner's key a substituted core would get a word of its own.
		const auto [owner, speller] = substitution.FindSubstitution(core);
		CWord*& word = words[getWordKey(*owner)];
		if (word == nullptr)
			word = &createWord(*owner, *speller);
		return *word;
	}

	CWord& createWord(const ISemanticCore& core, const ISemanticCore& speller)
	{
		CWord& word = result.AddWord(core);
		word.IsBracketed = core.IsBracketed();
		word.IsEmptySpan = core.GetLogBegin() == core.GetLogEnd();
		word.IsSubstitutedProform = core.IsSubstitutedProform();
		// A bracketed word keeps its text empty, but it still gets a form text below.
		if (!word.IsBracketed)
			word.Text = GetCoreText(speller);
		word.FormText = getFormText(speller);
		return word;
	}

	CUnicodeString getFormText(const ISemanticCore& core) const
	{
		if (!core.GetMorphoLemma().empty())
			return CUnicodeString(core.GetMorphoLemma());
		CUnicodeString text;
		// The last usable lemma wins: "go", "#x" and "up" give "up". If none is usable, the text
		// stays empty.
		for (const std::int32_t number : core.GetLexemes()) {
			const std::u16string_view lemma = dictionary.GetLexeme(number)->GetLemma();
			if (!lemma.empty() && !lemma.starts_with(u'#')) // which stands for no text of its own
				text = lemma;
		}
		return text;
	}
};

} // namespace

void CLinearizedSentences::AddSentence(const ISemanticSentence& sentence)
{
	Verify(sentence.GetLanguage() == Fragment->Dictionary.GetLanguage(), "a sentence in another language");
	// Must be known before the conversion, since AddWord looks it up for each word that has a
	// position.
	beginsOfSentences[&sentence] = textLength;
	CSemanticSentenceToLinearizedStructureConverter(sentence, *this).ConvertStructures();
	// Grows after the conversion, so that the next sentence begins where this one ends: after 40
	// characters the second one starts at 40. Nothing is put between them.
	textLength += static_cast<int>(sentence.GetText().size());
}

CWord& CLinearizedSentences::AddWord(const ISemanticCore& core)
{
	CWord& word = Fragment->AddWord();
	// Keeps the list in step with the word ids, which index it. A word added to the fragment by
	// another way would break this.
	WordConstituents.emplace_back();
	const int begin = core.GetLogBegin();
	const int end = core.GetLogEnd();
	// A core without a position leaves the word's begin and end as they were created.
	if (begin == -1)
		return word;
	Verify(begin <= end, "a word ends before its begin");
	// What has no width stands somewhere in its gap.
	const ISemanticSentence& sentence = core.GetSentence();
	// The lookup throws for an unknown sentence, so a sentence must have gone through AddSentence
	// before words are added for its cores.
	const int beginOfSentence = beginsOfSentences.at(&sentence);
	const CSemanticLogCoord& gapBefore = sentence.GetLogCoord(begin);
	// Positions count gaps between words. In "big  cat" gap 1 reaches from 3 to 5, so "cat" begins
	// at its end, 5, and "big" ends at its begin, 3. A word without width at gap 1 covers 3 to 5.
	// The begin of the sentence is added to both.
	word.Begin = beginOfSentence + (begin < end ? gapBefore.End : gapBefore.Begin);
	word.End = beginOfSentence + (begin < end ? sentence.GetLogCoord(end).Begin : gapBefore.End);
	return word;
}

void CLinearizedSentences::AddWordConstituent(const CWord& word, const ISemanticConstituent& constituent)
{
	CConstituents& constituents = WordConstituents[word.Id];
	// A constituent met again in another group of structures is not listed twice.
	AddOnce(constituents, &constituent);
}

std::u16string_view GetCoreText(const ISemanticCore& core)
{
	// Covers cores without width and those with -1 at both ends, before the coordinates are asked
	// for.
	if (core.GetLogBegin() >= core.GetLogEnd())
		return {};
	const ISemanticSentence& sentence = core.GetSentence();
	// These offsets count within the sentence, unlike the begin and end of a word. If the gaps
	// leave no text between them, the result is empty. The view points into the sentence's text
	// and must not outlive it.
	const int begin = sentence.GetLogCoord(core.GetLogBegin()).End;
	const int end = sentence.GetLogCoord(core.GetLogEnd()).Begin;
	return begin < end ? sentence.GetText().substr(begin, end - begin) : std::u16string_view();
}

std::optional<TSurfaceSlotType> GetSurfaceSlotType(const ISemanticTreeLink& link, const CSemanticDictionary& dictionary)
{
	// Checked first, since the undefined value is no index into the slots. Callers compare the
	// empty result with a type directly and find it unequal.
	if (link.GetSurfaceSlot() == UndefinedSurfaceSlot)
		return {};
	const TSurfaceSlotType type = dictionary.SurfaceSlots()[link.GetSurfaceSlot()]->GetType();
	Verify(type != TSurfaceSlotType::Core, "a child can't stand in the place of its parent's core");
	return type;
}
