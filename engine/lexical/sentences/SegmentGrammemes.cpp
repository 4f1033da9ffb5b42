/*
 * Lists the grammemes that describe a word segment, together with other segments of the same
 * public type over the same text. The first variant of the segment sets the kind of word; the
 * collector unites with it the variants that agree in the kind categories and then lists what the
 * union still tells apart. The collector must be filled by Collect before List is called, and
 * needs a segment with at least one variant.
 */
#include "lexical/sentences/SegmentGrammemes.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"

namespace {

// A segment's variants are its grammar value sets or, when it has none, its lexemes.
int countGrammarVariants(const CLexicalSegment& segment)
{
	return static_cast<int>(segment.GrammarValueSets.empty() ? segment.Lexemes.size()
	                                                         : segment.GrammarValueSets.size());
}

// Unites the variants that are the same kind of word as the first one.
class CGrammemeCollector {
public:
	CGrammemeCollector(const CMainHeader& header, const CLexicalSegment& segment)
		: table(CGrammarCategoryTable::GetLexical(&header)), united(getVariant(segment, 0))
	{
		// A category that the table lacks is skipped. If it lacks both, every variant counts as
		// the same kind.
		for (const TGrammarCategory category : {header.PartOfSpeechCategory, header.SecondNGramCategory}) {
			if (table.HasCategory(category))
				kindCategories.push_back(category);
		}
	}

	bool IsKindOfWord() const
	{
		return std::ranges::none_of(kindCategories,
		                            [this](TGrammarCategory category) { return united.IsCategoryEmpty(category); });
	}

	void Collect(const CLexicalSegment& segment)
	{
		for (int i = 0; i < countGrammarVariants(segment); ++i) {
			const CGrammarValueSet variant = getVariant(segment, i);
			// Compared with the union so far, which is the first variant at the start. A variant
			// of another kind adds neither its values nor its lexemes.
			if (!variant.AgreesInCategories(kindCategories, united))
				continue;
			united.Unite(variant);
			for (const CLexeme* lexeme : segment.Lexemes) {
				// A lexeme adds its unmapped grammemes only if this variant allows it. Repeats do
				// no harm, as they go into a set.
				if (variant.AllowsGrammemesWithDefaults(table, lexeme->GetClassifyingGrammemes()))
					addUnmapped(*lexeme);
			}
		}
	}

	CArray<TGrammeme> List() const
	{
		CArray<TGrammeme> grammemes;
		for (const TGrammarCategory category : table.GetCategories()) {
			// A full category says nothing about the word. Of three grammemes in a category, two
			// present are both listed, but all three present give none.
			if (united.IsCategoryFull(category))
				continue;
			for (TGrammeme grammeme = united.GetFirstGrammemeInCategory(category); grammeme != UndefinedGrammeme;
			     grammeme = united.GetNextGrammemeInCategory(grammeme))
				grammemes.push_back(grammeme);
		}
		for (const int grammeme : unmapped)
			grammemes.push_back(static_cast<TGrammeme>(grammeme));
		return grammemes;
	}

private:
	const CGrammarCategoryTable& table;
	CGrammarValueSet united;
	CArray<TGrammarCategory> kindCategories;
	CDynamicBitSet unmapped; // grammemes of lexemes for which sets have no place

	CGrammarValueSet getVariant(const CLexicalSegment& segment, int index) const
	{
		if (segment.GrammarValueSets.empty()) {
			// A lexeme's own grammemes are selected over a set of defaults, so categories it
			// leaves open keep their default values.
			auto set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::Defaults);
			set.SelectGrammemesWithDefaults(segment.Lexemes[index]->GetClassifyingGrammemes());
			return set;
		}
		auto set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
		set.Unite(segment.GrammarValueSets[index]);
		for (const TGrammarCategory category : table.GetCategories()) {
			// A category that the value set leaves empty is taken as unrestricted. It stays full
			// in the union, so List passes over it.
			if (set.IsCategoryEmpty(category))
				set.SetCategoryFull(category);
		}
		return set;
	}

	void addUnmapped(const CLexeme& lexeme)
	{
		for (const TGrammeme grammeme : lexeme.GetClassifyingGrammemes()) {
			const TGrammarCategory category = CGrammeme::Get(&table, grammeme).GetCategory();
			// A negative bit means that value sets cannot hold the grammeme, so it would be lost
			// in the union. Those of predefined categories are left out on purpose of this test.
			if (table.GetBit(grammeme) < 0 &&
			    CGrammarCategory::Get(&table, category).GetKind() != TGrammarCategoryKind::Predefined)
				unmapped.Add(grammeme);
		}
	}
};

} // namespace

CArray<TGrammeme> CollectGrammemes(const CSemanticDictionary& dictionary, const CLexicalStructure& structure,
                                   const CLexicalSegment& segment)
{
	// Must come before the collector is made, whose constructor reads variant 0.
	if (countGrammarVariants(segment) == 0)
		return {};
	CGrammemeCollector collector(dictionary.Header(), segment);
	if (!collector.IsKindOfWord())
		return {};
	collector.Collect(segment);
	// Other readings of the same text are held to the kind of the first segment, so the answer
	// depends on which segment is asked about.
	for (const CLexicalSegment* other : structure.GetOutgoing(segment.Begin)) {
		if (other != &segment && other->End == segment.End && other->GetPublicType() == segment.GetPublicType())
			collector.Collect(*other);
	}
	return collector.List();
}
