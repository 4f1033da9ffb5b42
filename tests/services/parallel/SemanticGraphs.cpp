/*
 * Checks how the readings of one sentence are flattened into a row of words with weighted links
 * between them. A sentence is analysed alone, its results are put into a side by hand as a single
 * graph, and the structure built from that is printed one word to a line. Each line names the
 * classes that the word may have, the slot it fills and the class of its parent, so the expected
 * texts show at once which variants were kept.
 */
#include "services/parallel/SemanticGraphs.h"

#include "dictionary/words/SemanticSlot.h"
#include "support/AnalysedSentence.h"
#include "syntax/trees/SyntacticAnalyser.h"

#include <gtest/gtest.h>

using namespace LinearizedSemanticStructure;

namespace {

std::string nameOf(const void* object)
{
	const std::string name = Utf8Str(GetDebugInfoOf(object).Name());
	// Drops what stands before the slash, so "girl/Girl" becomes "Girl". Without a slash find
	// gives npos, and adding 1 wraps it round to 0, which keeps the whole name.
	return name.substr(name.find('/') + 1);
}

// "+" is the root of a term, "-" a lower part of it.
std::string nameOf(const CLexicalClassEntry& entry)
{
	// An entry without a collocation item gets no mark, so "MoneyHouse" and "MoneyHouse+" are told
	// apart as the plain word and the root of a term.
	const std::string part = entry.CollocationItem == nullptr ? "" : entry.CollocationItem->IsRoot() ? "+" : "-";
	return nameOf(entry.Class) + part;
}

// Each word, with all that it may mean and where that hangs: "bank: Riverside Object of Seeing".
std::string describe(const CFragment& fragment)
{
	std::string text;
	for (const auto& word : fragment.Words()) {
		text += word->IsBracketed ? "[]" : Utf8Str(word->Text);
		text += word->IsRoot ? " (root)" : word->IsSubstitutedProform ? " (restored)" : "";
		// The first variant is set off by a colon and the later ones by commas, because exchange
		// hands out the old separator and leaves the new one. A word without links, like the root,
		// gets neither.
		std::string separator = ": ";
		for (const auto& link : word->ParentLinks()) {
			for (const auto& [key, quality] : link->Variants()) {
				// The classes in a key are indexes: ChildClass into the classes of this word,
				// ParentClass into those of the parent at the other end of the link.
				text += std::exchange(separator, ", ") + nameOf(word->LexicalClasses()[key.ChildClass]);
				// A part of a term may have no slot, and then the line says just "Central- of
				// MoneyHouse+".
				if (key.SemanticSlot != UndefinedSemanticSlot)
					text += " " + nameOf(&CSemanticSlotInfo::Get(&fragment.Dictionary.Header(), key.SemanticSlot));
				text += " of " + nameOf(link->Parent->LexicalClasses()[key.ParentClass]);
			}
		}
		text += "\n";
	}
	return text;
}

// All that the readings of a sentence say, without trees that are further behind than that.
std::string linearize(std::u16string_view text, CQuality offset)
{
	CTestSentence sentence(text);
	CSyntacticAnalyser analyser(sentence.Dictionary(), sentence.Context.LeftContext(),
	                            sentence.Fragment().LexicalStructure.get(), sentence.Words(), sentence.Begin,
	                            sentence.End);
	analyser.Analyze();
	// The side gets the same sentence and bounds as the analyser, so that its results fit the
	// words they point to.
	CParallelAnalysisSide side({.Dictionary = sentence.Dictionary(),
	                            .LexicalStructure = sentence.Fragment().LexicalStructure.get(),
	                            .GenericLexicalStructure = sentence.Words(),
	                            .Begin = sentence.Begin,
	                            .End = sentence.End});
	side.Graphs.emplace_back().Results = analyser.Results;
	// The alternatives are filed under the generic constituent of each result's root, and must be
	// there before the graphs are flattened.
	for (const PreciseAnalysisResult* const result : analyser.Results)
		side.Alternatives.Add(result->GetRoot().GenericConstituent, analyser.GetStructureAlternatives(*result));
	return describe(*CSemanticGraphs(side).BuildLinearizedStructure(offset));
}

TEST(SemanticGraphs, BecomeOneRowOfWords)
{
	const struct {
		std::u16string_view Text;
		// Tells how far behind a variant may be and still be kept. With {} the bank that money is
		// taken from is just MoneyHouse, while ImpossibleQuality also lets Riverside through. In
		// the last case even {} keeps both meanings, since seeing suits either.
		CQuality Offset;
		std::string Words;
	} cases[] = {
		// Nobody likes to take money from a river.
		{u"The teacher took money from the bank.",
	     {},
	     "[] (root)\n"
	     "took: Taking Content of Sentence\n"
	     "teacher: Teacher Agent of Taking\n"
	     "money: Money Object of Taking\n"
	     "bank: MoneyHouse Origin of Taking\n"},
		{u"The woman bought a boat from the bank.", ImpossibleQuality,
	     "[] (root)\n"
	     "bought: Buying Content of Sentence\n"
	     "woman: Woman Agent of Buying\n"
	     "boat: Boat Object of Buying\n"
	     "bank: MoneyHouse Origin of Buying, Riverside Origin of Buying\n"},
		// Who is only understood has a word of his own; who is shared, or stands elsewhere, has one.
		{u"The woman wants to read.",
	     {},
	     "[] (root)\n"
	     "wants: Wanting Content of Sentence\n"
	     "woman: Woman Agent of Wanting\n"
	     "read: Reading Content of Wanting\n"
	     "woman (restored): Woman Agent of Reading\n"},
		{u"The woman reads and writes.",
	     {},
	     "[] (root)\n"
	     "reads: Reading Content of Sentence\n"
	     "woman: Woman Agent of Reading, Woman Agent of Writing\n"
	     "writes: Writing Content of Sentence\n"},
		{u"What does the girl read?",
	     {},
	     "[] (root)\n"
	     "read: Reading Content of Question\n"
	     "girl: Girl Agent of Reading\n"
	     "What: What Object of Reading\n"},
		{u"The boy sees the central bank.",
	     {},
	     "[] (root)\n"
	     "sees: Seeing Content of Sentence\n"
	     "boy: Boy Agent of Seeing\n"
	     "bank: MoneyHouse Object of Seeing, MoneyHouse+ Object of Seeing, Riverside Object of Seeing\n"
	     "central: Central Quality of MoneyHouse, Central- of MoneyHouse+, Central Quality of Riverside\n"},
	};
	for (const auto& [text, offset, words] : cases)
		EXPECT_EQ(linearize(text, offset), words) << Utf8Str(text);
}

} // namespace
