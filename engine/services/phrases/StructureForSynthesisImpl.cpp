/*
 * Holds the words a phrase is synthesized from and checks what is put together. The structure
 * creates and owns the constituents, while links are plain pointers, so both ends must belong to
 * one structure; GetOwnConstituent enforces this for objects that come in through the interface.
 * AddChildLink refuses cycles but allows several parents, so a walk down ends but may meet a word
 * repeatedly. IsTreeSmallEnough measures that repetition for recursive walkers, and GetReadyText
 * finds a root whose text can be used as it stands.
 */
#include "services/phrases/StructureForSynthesisImpl.h"

#include "base/ObjectRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"

using SembraEngine::CSourceTextForSynthesis;
using SembraEngine::IConstituentForSynthesis;

static const CClassRegistration<CStructureForSynthesisImpl>
	structureForSynthesisRegistration(u"Sembra.Engine.IStructureForSynthesis");

// --- Links

IConstituentForSynthesis& CConstituentForSynthesisLinkImpl::GetParent() const { return *Parent; }
IConstituentForSynthesis& CConstituentForSynthesisLinkImpl::GetChild() const { return *Child; }

// --- Constituents

void CConstituentForSynthesisImpl::SetLexicalData(std::int32_t semanticClass, std::int32_t lexeme,
                                                  std::uint16_t syntParadigm, std::span<const std::uint16_t> grammemes)
{
	Class = semanticClass;
	Lexeme = lexeme;
	SyntParadigm = syntParadigm;
	// Copied, so the span need not outlive the call. None of these numbers is checked here;
	// unknown ones are dealt with where they are looked up.
	Grammemes.assign(grammemes.begin(), grammemes.end());
}

void CConstituentForSynthesisImpl::SetSourceText(const CSourceTextForSynthesis& source)
{
	SourceText = source.Text;
	// Falls back only when the segment text is absent; one that is given but empty stays empty.
	SegmentSourceText = source.SegmentText.value_or(source.Text);
	MorphoLemma = source.MorphoLemma;
	TransliterateWithMorphology = !MorphoLemma.empty();
	ShouldTransliterate = source.ShouldTransliterate;
	BeginPosition = source.BeginPosition;
	EndPosition = source.EndPosition;
}

void CConstituentForSynthesisImpl::AddChild(IConstituentForSynthesis& child, std::uint16_t surfaceSlot,
                                            std::uint16_t semanticSlot)
{
	AddChildLink(structure.GetOwnConstituent(child), surfaceSlot, semanticSlot);
}

CConstituentForSynthesisLinkImpl& CConstituentForSynthesisImpl::AddChildLink(CConstituentForSynthesisImpl& child,
                                                                             std::uint16_t surfaceSlot,
                                                                             std::uint16_t semanticSlot)
{
	// Tested before the link exists. With A over B, adding A under B fails because A is above B,
	// and so does adding A under itself.
	Verify(!child.isAbove(*this), "a constituent below itself");
	ChildLinks.push_back(std::make_unique<CConstituentForSynthesisLinkImpl>(*this, child, surfaceSlot, semanticSlot));
	// isAbove relies on this flag to skip its walk, so a link added without it could hide a cycle.
	child.hasParent = true;
	return *ChildLinks.back();
}

// Whether the other one is this one or somewhere below it. A child may have several parents.
bool CConstituentForSynthesisImpl::isAbove(const CConstituentForSynthesisImpl& other) const
{
	if (&other == this || !other.hasParent || ChildLinks.empty())
		return &other == this;
	// A stack instead of recursion, as no depth limit holds while the tree is being built. The set
	// keeps a shared child from being walked twice.
	CHashSet<const CConstituentForSynthesisImpl*> found = {this};
	CArray<const CConstituentForSynthesisImpl*> rest = {this};
	while (!rest.empty()) {
		const CConstituentForSynthesisImpl& next = *rest.back();
		rest.pop_back();
		for (const auto& link : next.ChildLinks) {
			if (found.insert(link->Child).second)
				rest.push_back(link->Child);
		}
	}
	return found.contains(&other);
}

void CConstituentForSynthesisImpl::SetConjunctionWithNext(int index, std::int32_t conjunctionRule)
{
	CConstituentForSynthesisLinkImpl& link = linkAt(index);
	link.HasConjunctionWithNext = true;
	link.ConjunctionRule = conjunctionRule;
}

CGrammarValueSet CConstituentForSynthesisImpl::CreateGrammarValueSet(const CGrammarCategoryTable& table,
                                                                     TGrammemes source) const
{
	if (source == TGrammemes::OfSentence)
		return CGrammarValueSet::CreateFromGrammemes(table, Grammemes);
	// A host's set starts with nothing and takes the named grammemes. The categories still empty
	// are filled last: filled earlier, they would already hold all their values, and naming one
	// would no longer narrow them.
	CGrammarValueSet set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
	for (const TGrammeme grammeme : Grammemes) {
		if (table.GetBit(grammeme) < 0)
			return {};
		set.AddGrammeme(grammeme);
	}
	for (const TGrammarCategory category : table.GetCategories()) {
		if (set.IsCategoryEmpty(category))
			set.SetCategoryFull(category);
	}
	return set;
}

CUnicodeString CConstituentForSynthesisImpl::GetDebugName(const CSemanticDictionary& dictionary) const
{
	// The first name found wins: source text, lemma, the lexeme's lemma, the class name. Failing
	// these, the positions stand in, without a paradigm: (-1, -1) for a word never filled.
	CUnicodeString name = !SourceText.empty() ? SourceText : MorphoLemma;
	if (const CLexeme* const lexeme = FindNumberedObject(dictionary.Lexemes(), Lexeme);
	    lexeme != nullptr && name.empty())
		name = lexeme->GetLemma();
	if (const CSemanticClass* const meaning = FindNumberedObject(dictionary.Classes(), Class);
	    meaning != nullptr && name.empty())
		name = GetDebugInfoOf(meaning).Name();
	if (name.empty())
		return Format(u"(%0, %1)", {UnicodeStr(BeginPosition), UnicodeStr(EndPosition)});
	if (const CSyntParadigm* const paradigm = FindNumberedObject(dictionary.SyntParadigms(), SyntParadigm))
		name += Format(u"<%0>", {GetDebugInfoOf(paradigm).Name()});
	return name;
}

// --- The structure

CConstituentForSynthesisImpl& CStructureForSynthesisImpl::AddConstituent()
{
	return *Constituents.emplace_back(std::make_unique<CConstituentForSynthesisImpl>(*this));
}

CConstituentForSynthesisImpl& CStructureForSynthesisImpl::GetOwnConstituent(IConstituentForSynthesis& constituent) const
{
	auto* const own = dynamic_cast<CConstituentForSynthesisImpl*>(&constituent);
	Verify(own != nullptr && &own->GetStructure() == this, "a constituent of another structure");
	return *own;
}

void CStructureForSynthesisImpl::AddLink(IConstituentForSynthesis& controller, IConstituentForSynthesis& proform,
                                         SembraEngine::TNonTreeLinkType type, std::int32_t ruleTarvikId,
                                         bool isClassReplicating, bool isImproperLink)
{
	Links.push_back({type, &GetOwnConstituent(controller), &GetOwnConstituent(proform), ruleTarvikId,
	                 isClassReplicating, isImproperLink});
}

namespace {

struct CTreeSize {
	int Depth;
	std::int64_t WordCount;
};
using CTreeSizes = CHashMap<const CConstituentForSynthesisImpl*, CTreeSize>;

// Each word is measured once, however many ways lead to it.
CTreeSize measureTree(const CConstituentForSynthesisImpl& top, int depthLeft, CTreeSizes& known)
{
	if (const auto found = known.find(&top); found != known.end())
		return found->second;
	CTreeSize size = {1, 1};
	// The walk is cut at the limit and the cut size is remembered. That cannot turn a refusal into
	// a yes, since the path that got there already gives the root a depth of MaxDepth + 1.
	if (depthLeft > 0) {
		for (const auto& link : top.ChildLinks) {
			const CTreeSize below = measureTree(*link->Child, depthLeft - 1, known);
			size.Depth = std::max(size.Depth, below.Depth + 1);
			// Counts a shared word once for each path: A over B and C, both over D, gives D 1, B
			// 2, C 2 and A 5, with four constituents. Paths can multiply at each level, so the sum
			// is capped before it could overflow.
			size.WordCount = std::min<std::int64_t>(size.WordCount + below.WordCount, INT32_MAX);
		}
	}
	known.emplace(&top, size);
	return size;
}

} // namespace

bool CStructureForSynthesisImpl::IsTreeSmallEnough() const
{
	constexpr std::int64_t maxCopies = 100; // of words with several parents
	CTreeSizes known;
	const CTreeSize size = Root != nullptr ? measureTree(*Root, MaxDepth, known) : CTreeSize{};
	// Ten constituents, for instance, may count up to 110. Without a root both sizes are zero and
	// the answer is yes.
	return size.Depth <= MaxDepth && size.WordCount <= std::ssize(Constituents) + maxCopies;
}

// Whether the lexeme stands for texts that have no other form.
static bool isInvariableLexeme(std::u16string_view lemma)
{
	static constexpr std::u16string_view invariable[] = {u"#Number",      u"#RomanNumber", u"#Enumeration", u"#Acronym",
	                                                     u"#ForeignWord", u"#Expression",  u"#URL"};
	return std::ranges::find(invariable, lemma) != std::end(invariable);
}

CUnicodeString CStructureForSynthesisImpl::GetReadyText(const CSemanticDictionary& dictionary) const
{
	if (Root == nullptr)
		return {};
	const CConstituentForSynthesisImpl* word = Root;
	// Steps through brackets that add nothing: a bracketed "42" whose one child is "42" leads to
	// that child. Where the texts differ the walk stops, and the word, having a child, yields
	// nothing below. The test for empty text keeps two missing texts from counting as equal.
	while (word->IsBracketed && word->ChildLinks.size() == 1 && !word->SourceText.empty() &&
	       word->ChildLinks[0]->Child->SourceText == word->SourceText)
		word = word->ChildLinks[0]->Child;
	const CLexeme* const lexeme = FindNumberedObject(dictionary.Lexemes(), word->Lexeme);
	if (!word->ChildLinks.empty() || lexeme == nullptr || !isInvariableLexeme(lexeme->GetLemma()))
		return {};
	return !word->MorphoLemma.empty() ? word->MorphoLemma : word->SourceText;
}
