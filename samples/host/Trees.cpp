/*
 * Turns an analysed sentence into indented text, either the words of one structure or the nodes of
 * a semantic tree. Both entry points build a short-lived CTreePrinter, which walks down from a
 * root, adds a line for each node to one shared string and notes the head of each child on the
 * way. The links outside the tree come last, because their lines name a word together with the
 * head noted during the walk. For a link into an earlier sentence, a second printer made for that
 * sentence supplies the word.
 */
#include "Trees.h"

#include "Names.h"

using namespace SembraEngine;

std::string Column(std::u16string_view text, std::size_t width)
{
	// At least two blanks follow, so a long text pushes the next column away instead of running
	// into it: with width 14, a text of 3 letters gets 11 blanks and one of 13 letters gets 2.
	return Utf8Str(text) + std::string(std::max(width, text.size() + 2) - text.size(), ' ');
}

namespace {

std::string_view getLinkName(TNonTreeLinkType type)
{
	// The value of the type is the index, with no check of its range, so the order here must
	// follow the enumeration: 3 gives "moved".
	constexpr std::string_view names[] = {"linked",    "controlled", "controlled", "moved",
	                                      "refers to", "left out",   "shared",     "named again"};
	return names[static_cast<int>(type)];
}

// A printer serves for one call: its text and heads only grow, so a second Print would append to
// the first. It refers to the sentence and the results without copying them, and both must outlive
// it.
class CTreePrinter {
public:
	CTreePrinter(const ISemanticSentence& sentence, int structure, std::span<const AnalysisResultItem> wholeText)
		: sentence(sentence), structure(structure), wholeText(wholeText), names(sentence.GetLanguage())
	{
	}

	std::string Print()
	{
		if (!sentence.IsStructureCorrectlyAnalysed(structure) || sentence.IsEmergencyAnalysed())
			text += "\t(an emergency tree: the grammar knows no such sentence)\n";
		// Several roots of one structure are alternatives: the same words with other meanings.
		int root = 0;
		while (root < sentence.GetStructureRootsCount() &&
		       !sentence.GetStructureRoot(root).HasStructureNumber(structure))
			++root;
		// The root gets no line of its own, and its children start without indentation. If no root
		// has this structure, no words are printed, but the links still are.
		if (root < sentence.GetStructureRootsCount())
			printChildren(sentence.GetStructureRoot(root), 0, &CTreePrinter::printWord);
		printLinks();
		return text;
	}

	std::string PrintMeaning()
	{
		// The first root is taken without a check, so there must be one. Unlike in Print it has a
		// line of its own, and its children begin one step to the right.
		const ISemanticConstituent& root = sentence.GetStructureRoot(0);
		printNode(root, {});
		printChildren(root, 1, &CTreePrinter::printRole);
		printLinks();
		return text;
	}

private:
	const ISemanticSentence& sentence;
	const int structure;
	const std::span<const AnalysisResultItem> wholeText;
	const CNames names;
	// From child to head, filled by printChildren. A root isn't entered as a child, so placeOf
	// names it alone.
	std::map<const ISemanticConstituent*, const ISemanticConstituent*> heads;
	std::string text;

	// Brackets go by their lemma. What is only understood stands in square ones, and goes by the word that it repeats.
	CUnicodeString wordOf(const ISemanticConstituent& constituent) const
	{
		const ISemanticCore& core = *constituent.GetCore();
		if (core.IsBracketed() && !core.GetLexemes().empty())
			return names.OfLexeme(core.GetLexemes()[0]);
		// A substituted proform goes on to the links below even if it has a text.
		if (!core.GetText().empty() && !core.IsSubstitutedProform())
			return CUnicodeString(core.GetText());
		for (int i = 0; i < sentence.GetNonTreeLinksCount(); ++i) {
			const ISemanticNonTreeLink& link = sentence.GetNonTreeLink(i);
			const std::u16string_view repeated = link.GetControllerVariant(0).GetCore()->GetText();
			// The proform is recognised by its address. A controller without text is passed over,
			// as a later link may still offer a word to repeat.
			if (link.HasStructureNumber(structure) && &link.GetProformVariant(0) == &constituent && !repeated.empty())
				return u"[" + CUnicodeString(repeated) + u"]";
		}
		return u"[…]";
	}

	CUnicodeString meaningOf(const ISemanticCore& core) const
	{
		CUnicodeString meanings;
		for (const std::int32_t meaning : core.GetSemanticVariants())
			(meanings += meanings.empty() ? u"" : u" | ") += names.OfClass(meaning);
		return meanings;
	}

	// "Definite, Plural, term \"take part\""
	CUnicodeString detailsOf(const ISemanticConstituent& node) const
	{
		CUnicodeString details;
		for (const std::uint16_t semanteme : node.GetCore()->GetNonDefaultSemantemes())
			(details += details.empty() ? u"" : u", ") += names.OfSemanteme(semanteme);
		CArray<ISemanticCollocationMatch*> matches;
		node.GetRootCollocationMatches(matches);
		for (const ISemanticCollocationMatch* const match : matches) {
			constexpr std::u16string_view kinds[] = {u"collocation", u"term", u"idiom"};
			details += Format(u"%0%1 \"%2\"", {details.empty() ? u"" : u", ", kinds[static_cast<int>(match->GetType())],
			                                   names.OfCollocation(match->GetCollocation())});
		}
		return details;
	}

	static CUnicodeString orDash(const CUnicodeString& name) { return name.empty() ? CUnicodeString(u"-") : name; }

	// The last column may be empty, and then the padding before it is cut off. For nothing but
	// blanks, npos + 1 wraps to 0 and the line stays empty.
	void printLine(const std::string& line) { text += "\t" + line.substr(0, line.find_last_not_of(' ') + 1) + "\n"; }

	void printWord(const ISemanticTreeLink& link, const CUnicodeString& indent)
	{
		const ISemanticConstituent& word = link.GetChild();
		printLine(Column(indent + wordOf(word), 20) + Column(orDash(names.OfSurfaceSlot(link.GetSurfaceSlot())), 18) +
		          Column(orDash(names.OfSemanticSlot(link.GetSemanticSlot())), 14) +
		          Utf8Str(meaningOf(*word.GetCore())));
	}

	void printNode(const ISemanticConstituent& node, const CUnicodeString& role)
	{
		printLine(Column(role + meaningOf(*node.GetCore()), 38) + Column(wordOf(node), 14) + Utf8Str(detailsOf(node)));
	}

	void printRole(const ISemanticTreeLink& link, const CUnicodeString& indent)
	{
		printNode(link.GetChild(), indent + orDash(names.OfSemanticSlot(link.GetSemanticSlot())) + u": ");
	}

	using TPrintChild = void (CTreePrinter::*)(const ISemanticTreeLink& link, const CUnicodeString& indent);
	void printChildren(const ISemanticConstituent& head, int depth, TPrintChild printChild)
	{
		bool isConjunct = false;
		// The links of one place are alternatives: the first that belongs to this structure is
		// printed, with everything below it, before the next place has its turn. At depth 2 a line
		// starts with four blanks.
		for (int place = 0; place < head.GetChildAlternativeCount(); ++place) {
			for (int i = 0; i < head.GetChildLinkCount(place); ++i) {
				const ISemanticTreeLink& link = head.GetChildLink(place, i);
				if (!link.HasStructureNumber(structure))
					continue;
				heads[&link.GetChild()] = &head;
				(this->*printChild)(link, CUnicodeString(2 * depth, u' ') + (isConjunct ? u"+ " : u""));
				// Set only after the child is printed, so that the "+" goes to the next place with
				// a child in this structure. Places without one leave it as it is.
				isConjunct = head.HasConjunction(place);
				printChildren(link.GetChild(), depth + 1, printChild);
				break;
			}
		}
	}

	// "[girl] of reads"
	std::string placeOf(const ISemanticConstituent& word) const
	{
		const auto head = heads.find(&word);
		return Utf8Str(wordOf(word)) + (head != heads.end() ? " of " + Utf8Str(wordOf(*head->second)) : "");
	}

	void printLinks()
	{
		for (int i = 0; i < sentence.GetNonTreeLinksCount(); ++i) {
			const ISemanticNonTreeLink& link = sentence.GetNonTreeLink(i);
			printLink(link, placeOf(link.GetControllerVariant(0)));
		}
		for (int i = 0; i < sentence.GetExternalNonTreeLinksCount(); ++i) {
			const ISemanticExternalNonTreeLink& link = sentence.GetExternalNonTreeLink(i);
			printLink(link, earlierWordOf(link) + " in an earlier sentence");
		}
	}

	std::string earlierWordOf(const ISemanticExternalNonTreeLink& link) const
	{
		for (const AnalysisResultItem& earlier : wholeText) {
			if (earlier.Sentence->GetGuid() != link.GetControllerSentenceGuid())
				continue;
			// The other printer names the word in the language of its own sentence and looks at
			// structure 0 there.
			if (const ISemanticConstituent* const word =
			        earlier.Sentence->GetConstituentById(link.GetControllerConstituentId()))
				return Utf8Str(CTreePrinter(*earlier.Sentence, 0, wholeText).wordOf(*word));
		}
		// Also the answer when the caller passed no results for the whole text.
		return "a word";
	}

	void printLink(const ISemanticNonTreeLinkBase& link, const std::string& controller)
	{
		// Gives, for instance, "[girl] of reads -> girl of wants (controlled)".
		if (link.HasStructureNumber(structure))
			text += "\t" + placeOf(link.GetProformVariant(0)) + " -> " + controller + " (" +
			        std::string(getLinkName(link.GetType())) + ")\n";
	}
};

} // namespace

std::string DescribeTree(const ISemanticSentence& sentence, int structure,
                         std::span<const AnalysisResultItem> wholeText)
{
	return CTreePrinter(sentence, structure, wholeText).Print();
}

std::string DescribeMeaning(const ISemanticSentence& sentence, std::span<const AnalysisResultItem> wholeText)
{
	return CTreePrinter(sentence, 0, wholeText).PrintMeaning();
}
