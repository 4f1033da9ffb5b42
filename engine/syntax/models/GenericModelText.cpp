// The lemma that a model's word has in a grammatical form.

#include "syntax/models/GenericModel.h"
#include "syntax/rough/GenericLexicalArc.h"

static bool isOfWordForm(const CGrammarValueSet& arcValue, const CGrammarValueSet& form)
{
	// Only the form categories are compared, so a difference elsewhere, as in a class category,
	// doesn't matter.
	return arcValue.AgreesInCategories(form.GetCategoryTable().GetFormCategories(), form);
}

static bool standsForWrittenWord(const CGenericModel& model)
{
	return model.HasCore() && !model.HasEllipsisItems() && model.DerivedKey == 0;
}

CGenericModel::CFormTextSource CGenericModel::FindFormTextSource(const CGrammarValueSet& value) const
{
	// Goes through the set bits from the lowest: 1010 gives arc 1, then arc 3. The first arc with
	// a fitting value wins.
	for (std::uint32_t rest = ActiveArcs; rest != 0; rest &= rest - 1) {
		const int arcIndex = std::countr_zero(rest);
		const CGenericLexicalArc& arc = *Arcs[arcIndex];
		for (std::size_t i = 0; i < arc.GrammarValueSets.size(); ++i) {
			// Where the arc has lemma indices, they run parallel to its values. A lemma of -1
			// tells the caller to take the arc's single MorphoLemma.
			if (isOfWordForm(arc.GrammarValueSets[i], value))
				return {arcIndex, arc.MorphoLemmaIndices.empty() ? -1 : arc.MorphoLemmaIndices[i]};
		}
	}
	return {};
}

CUnicodeString CGenericModel::GetWordFormText(const CGrammarValueSet& value) const
{
	// Here the text doesn't depend on the form, so the value is ignored.
	if (!SelectsFormText) {
		if (!standsForWrittenWord(*this))
			return {};
		// With no active arc the first one serves; counting the zeros of an empty mask would give
		// 32, which is no arc.
		return Arcs[ActiveArcs == 0 ? 0 : std::countr_zero(ActiveArcs)]->MorphoLemma;
	}

	// Values that differ in nothing that shows in the text share an entry.
	const CGrammarCategoryTable& table = value.GetCategoryTable();
	// The key holds the form categories alone, on top of an otherwise empty value. An entry is
	// good only for the ActiveArcs it was found with.
	CGrammarValueSet form = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
	form.CopyCategories(table.GetFormCategories(), value);
	auto known = formTextCache.find(form);
	if (known == formTextCache.end())
		known = formTextCache.emplace(form, FindFormTextSource(form)).first;

	const CFormTextSource source = known->second;
	// Misses are cached like hits, so a form that no arc has is searched for once.
	if (source.Arc < 0)
		return {};
	const CGenericLexicalArc& arc = *Arcs[source.Arc];
	return source.Lemma < 0 ? arc.MorphoLemma : arc.MorphologyLemmas[source.Lemma];
}

static void addWordFormTexts(const CGenericLexicalArc& arc, const CGrammarValueSet& form, CArray<CUnicodeString>& texts)
{
	const auto fits = [&](const CGrammarValueSet& arcValue) { return isOfWordForm(arcValue, form); };
	// An arc without indices has one lemma for all its values, so a single fitting value is
	// enough.
	if (arc.MorphoLemmaIndices.empty()) {
		if (!arc.MorphoLemma.empty() && std::ranges::any_of(arc.GrammarValueSets, fits))
			AddOnce(texts, arc.MorphoLemma);
		return;
	}

	// Several values may point to the same lemma; the set spares testing the rest once one of them
	// fits.
	CDynamicBitSet lemmas;
	for (std::size_t i = 0; i < arc.GrammarValueSets.size(); ++i) {
		if (!lemmas.Contains(arc.MorphoLemmaIndices[i]) && fits(arc.GrammarValueSets[i]))
			lemmas.Add(arc.MorphoLemmaIndices[i]);
	}
	for (const int lemma : lemmas)
		AddOnce(texts, arc.MorphologyLemmas[lemma]);
}

void CGenericModel::GetWordFormTexts(const CGrammarValueSet& value, CArray<CUnicodeString>& texts) const
{
	texts.clear();
	// Unlike GetWordFormText, this doesn't fall back on the first arc when none is active; the
	// list stays empty.
	if (!standsForWrittenWord(*this) || ActiveArcs == 0)
		return;
	if (SelectsFormText) {
		for (std::uint32_t rest = ActiveArcs; rest != 0; rest &= rest - 1)
			addWordFormTexts(*Arcs[std::countr_zero(rest)], value, texts);
	} else if (const CUnicodeString& text = Arcs[std::countr_zero(ActiveArcs)]->MorphoLemma; !text.empty()) {
		// Without a choice by form, the lowest active arc gives the only text, whatever the value.
		texts.push_back(text);
	}
}
