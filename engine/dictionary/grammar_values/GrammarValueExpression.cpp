/*
 * Answers questions about a compiled condition by walking its stream of words recursively from the
 * root. Tests and filters share one scheme: a template argument says whether the condition or its
 * negation is meant, and kindWhen gives the kind under which an element is then handled. Tests
 * only read the set, while filters narrow it in place. Both make the bits of the set's table at
 * the entry and hand them down. Single choices, compatibility and text have plain recursive walks
 * of their own.
 */
#include "dictionary/grammar_values/GrammarValueExpression.h"

#include "dictionary/grammar_values/GrammarValueAlternatives.h"
#include "foundation/XmlLog.h"

using CElement = CGrammarValueExpression::CElement;

// A value list and a group say their length in their second word.
inline const CElement& CElement::next() const
{
	// Relies on ValueList, AllOf and AnyOf standing side by side in TKind. The length includes the
	// two leading words: a group of two single values has length 4, so its successor is this + 4.
	// A shared element takes one word, for its operand only refers to the target.
	const bool hasLength = GetKind() >= TKind::ValueList && GetKind() <= TKind::AnyOf;
	return this[hasLength ? this[1].word : 1];
}

// The members of a group follow one another in the stream and differ in length, so they can be
// reached only from the front. The count is of members, not of words.
class CElement::CMembers {
public:
	class CIterator {
	public:
		using value_type = const CElement;
		using difference_type = std::ptrdiff_t;

		CIterator() = default;
		CIterator(const CElement* member, int left) : member(member), left(left) {}

		const CElement& operator*() const { return *member; }
		[[gnu::always_inline]] CIterator& operator++()
		{
			// After the last member this points behind the group. Only the count tells that the
			// walk is over, and the pointer must not be read then.
			member = &member->next();
			--left;
			return *this;
		}
		CIterator operator++(int)
		{
			const CIterator old = *this;
			++*this;
			return old;
		}
		// Comparing the counts alone lets end() do without an address. Iterators of different
		// groups must not be compared.
		bool operator==(const CIterator& other) const { return left == other.left; }

	private:
		const CElement* member = nullptr;
		int left = 0;
	};

	CMembers(const CElement* first, int count) : first(first), count(count) {}

	// The first member with the deciding result settles that of the group: false if it asks for all, true for any.
	template <bool isNegated, bool deciding>
	bool Test(const CGrammarValueSet& set, CGrammemeBits bits) const
	{
		return testFrom<isNegated, deciding>(first, count, set, bits);
	}

	CIterator begin() const { return CIterator(first, count); }
	CIterator end() const { return CIterator(nullptr, 0); }

private:
	const CElement* first;
	int count;

	template <bool isNegated, bool deciding>
	static bool testFrom(const CElement* member, int left, const CGrammarValueSet& set, CGrammemeBits bits);
	template <bool isNegated, bool deciding>
	static bool testFromGroup(const CElement& group, int left, const CGrammarValueSet& set, CGrammemeBits bits);
};

// The operand of a group's first word is the number of its members. The second word is the length,
// so the members begin at the third.
inline CElement::CMembers CElement::members() const { return CMembers(this + 2, operand()); }

// The negation of an expression is read off the same stream: every kind but two has its opposite.
template <bool isNegated>
inline CElement::TKind CElement::kindWhen() const
{
	if constexpr (!isNegated)
		return GetKind();
	// Indexed by TKind, so the order must follow the enum. AllOf and AnyOf change places, since
	// not (a or b) is (not a) and (not b). A value list and a shared element keep their kind, so
	// the code that handles them must heed isNegated itself.
	static constexpr TKind opposites[] = {TKind::NegatedGrammeme, TKind::Grammeme, TKind::ValueList, TKind::AnyOf,
	                                      TKind::AllOf,           TKind::Shared,   TKind::False,     TKind::True};
	return opposites[static_cast<int>(GetKind())];
}

// Tests.

// An element that is no group.
template <bool isNegated>
static bool testCategory(const CElement& element, CElement::TKind kind, const CGrammarValueSet& set,
                         CGrammarValueSet::CGrammemeBits bits)
{
	switch (kind) {
	case CElement::TKind::NegatedGrammeme:
		return set.HasOtherValuesInCategory(element.GetGrammeme(), bits);
	case CElement::TKind::ValueList:
		// The mask is the same under negation: a value outside it violates the list.
		return isNegated ? set.CategoryHasValuesOutsideBits(element.GetCategory(), element.GetValueBits())
		                 : set.CategoryIntersectsBits(element.GetCategory(), element.GetValueBits(),
		                                              CGrammarValueSet::TUndefinedValue::Included);
	default:
		return kind == CElement::TKind::True;
	}
}

template <bool isNegated>
[[gnu::always_inline]] inline bool CElement::test(const CGrammarValueSet& set, CGrammemeBits bits) const
{
	return kindWhen<isNegated>() == TKind::Grammeme ? set.AllowsGrammeme(GetGrammeme(), bits)
	                                                : testGroup<isNegated>(set, bits);
}

template <bool isNegated>
[[gnu::always_inline]] inline bool CElement::testGroup(const CGrammarValueSet& set, CGrammemeBits bits) const
{
	const TKind kind = kindWhen<isNegated>();
	switch (kind) {
	case TKind::AllOf:
		// The kind is the one after negation, so a negated AnyOf comes here, and all its members
		// must be violable.
		return members().Test<isNegated, false>(set, bits);
	case TKind::AnyOf:
		return members().Test<isNegated, true>(set, bits);
	case TKind::Shared:
		// With one member, either deciding result gives the same answer, that of the member
		// itself.
		return CMembers(&sharedElement(), 1).Test<isNegated, true>(set, bits);
	default:
		return testCategory<isNegated>(*this, kind, set, bits);
	}
}

// Most groups begin with single values. They are tested without a call, so that a group that one of them settles need
// not save any registers.
template <bool isNegated, bool deciding>
bool CElement::CMembers::testFrom(const CElement* member, int left, const CGrammarValueSet& set, CGrammemeBits bits)
{
	// A single value takes one word, negated or not, so a plain increment reaches the next member.
	for (; left > 0; --left, ++member) {
		if (member->kindWhen<isNegated>() != TKind::Grammeme)
			return testFromGroup<isNegated, deciding>(*member, left, set, bits);
		if (set.AllowsGrammeme(member->GetGrammeme(), bits) == deciding)
			return deciding;
	}
	// Also the answer for an empty group: true for AllOf, false for AnyOf.
	return !deciding;
}

template <bool isNegated, bool deciding>
[[gnu::noinline]] bool CElement::CMembers::testFromGroup(const CElement& group, int left, const CGrammarValueSet& set,
                                                         CGrammemeBits bits)
{
	if (group.testGroup<isNegated>(set, bits) == deciding)
		return deciding;
	// The rest goes back to testFrom, so single values behind a nested group are tested in its
	// loop again. The last member ends the walk without a look for its successor.
	return left == 1 ? !deciding : testFrom<isNegated, deciding>(&group.next(), left - 1, set, bits);
}

bool CElement::EvaluateTest(const CGrammarValueSet& set) const
{
	return test<false>(set, CGrammemeBits(set.GetCategoryTable()));
}
bool CElement::EvaluateNegatedTest(const CGrammarValueSet& set) const
{
	return test<true>(set, CGrammemeBits(set.GetCategoryTable()));
}

// Filters.

template <bool isNegated>
[[gnu::always_inline]] inline bool CElement::filter(CGrammarValueSet& set, CGrammemeBits bits) const
{
	return kindWhen<isNegated>() == TKind::Grammeme ? set.SelectGrammeme(GetGrammeme(), bits)
	                                                : filterByGroup<isNegated>(set, bits);
}

template <bool isNegated>
bool CElement::filterByGroup(CGrammarValueSet& set, CGrammemeBits bits) const
{
	const auto filterByMember = [bits](const CElement& member, CGrammarValueSet& narrowed) {
		return member.filter<isNegated>(narrowed, bits);
	};
	switch (kindWhen<isNegated>()) {
	case TKind::NegatedGrammeme:
		return set.ExcludeGrammeme(GetGrammeme(), bits);
	case TKind::ValueList:
		return isNegated ? set.ExcludeCategoryBits(GetCategory(), GetValueBits())
		                 : set.IntersectCategoryWithBits(GetCategory(), GetValueBits(),
		                                                 CGrammarValueSet::TUndefinedValue::Included);
	case TKind::AllOf:
		// Each member narrows what the earlier ones left. The first that fails ends the walk, with
		// the changes so far still in the set.
		return std::ranges::all_of(members(), [&](const CElement& member) { return filterByMember(member, set); });
	case TKind::AnyOf:
		// Alternatives cannot be applied one after another like the members of AllOf: selecting
		// the nominative and then the accusative would leave no case.
		return NarrowByAlternatives(set, members(), filterByMember);
	case TKind::Shared:
		return filterByMember(sharedElement(), set);
	default:
		return kindWhen<isNegated>() == TKind::True;
	}
}

bool CElement::EvaluateFilter(CGrammarValueSet& set) const
{
	return filter<false>(set, CGrammemeBits(set.GetCategoryTable()));
}
bool CElement::EvaluateNegatedFilter(CGrammarValueSet& set) const
{
	return filter<true>(set, CGrammemeBits(set.GetCategoryTable()));
}

// Goes through groups and shared elements itself, so that an AnyOf at any depth can report. The
// flag is raised but never lowered, so the caller must initialize it.
bool CElement::EvaluateFilterWithFlag(CGrammarValueSet& set, bool& isAmbiguous) const
{
	switch (GetKind()) {
	case TKind::AllOf: {
		// A copy, because a member may raise the flag before a later one fails. The caller's flag
		// changes only when all members fit.
		bool isAnyAmbiguous = isAmbiguous;
		if (!std::ranges::all_of(
				members(), [&](const CElement& member) { return member.EvaluateFilterWithFlag(set, isAnyAmbiguous); }))
			return false;
		isAmbiguous = isAnyAmbiguous;
		return true;
	}
	case TKind::AnyOf:
		return filterByAnyWithFlag(set, isAmbiguous);
	case TKind::Shared:
		return sharedElement().EvaluateFilterWithFlag(set, isAmbiguous);
	default:
		return EvaluateFilter(set);
	}
}

bool CElement::filterByAnyWithFlag(CGrammarValueSet& set, bool& isAmbiguous) const
{
	CGrammarValueSet united;
	int fittingCount = 0;
	bool isNarrowed = false;
	for (const CElement& member : members()) {
		// Each alternative starts from the set as it came, not from what the one before it made of
		// it.
		CGrammarValueSet narrowed = set;
		bool isMemberAmbiguous = isAmbiguous;
		if (!member.EvaluateFilterWithFlag(narrowed, isMemberAmbiguous))
			continue;
		isAmbiguous |= isMemberAmbiguous;
		isNarrowed |= narrowed != set;
		++fittingCount;
		united.Unite(narrowed);
	}
	if (fittingCount == 0)
		return false;
	// If the set allows nominative and accusative, "nominative | accusative" fits twice and
	// narrows each time: the union equals the old set, yet the flag is raised. One fitting
	// alternative raises nothing here, nor do several that all leave the set as it was.
	isAmbiguous |= isNarrowed && fittingCount > 1;
	set = united;
	return true;
}

// Single choices.

static bool hasBit(const std::uint32_t* bits, int index) { return (bits[index / 32] >> index % 32 & 1) != 0; }

bool CElement::AllowsGrammeme(TGrammeme grammeme) const
{
	const auto categoryOf = [this](TGrammeme g) { return CGrammeme::Get(this, g).GetCategory(); };
	const auto allowsGrammeme = [&](const CElement& member) { return member.AllowsGrammeme(grammeme); };
	switch (GetKind()) {
	case TKind::Grammeme:
		return grammeme == GetGrammeme() || categoryOf(grammeme) != categoryOf(GetGrammeme());
	case TKind::NegatedGrammeme:
		// A grammeme of another category differs anyway, so the category need not be compared.
		return grammeme != GetGrammeme();
	case TKind::ValueList:
		// The category is compared first, for the bit index makes sense only within it. Bits count
		// from the category's first grammeme: if that is 40, grammeme 42 has bit 2.
		return categoryOf(grammeme) != GetCategory() ||
		       hasBit(GetValueBits(), grammeme - CGrammarCategory::Get(this, GetCategory()).GetFirstGrammeme());
	case TKind::AllOf:
		return std::ranges::all_of(members(), allowsGrammeme);
	case TKind::AnyOf:
		return std::ranges::any_of(members(), allowsGrammeme);
	case TKind::Shared:
		return sharedElement().AllowsGrammeme(grammeme);
	case TKind::True:
		return true;
	case TKind::False:
		break;
	}
	return false;
}

bool CElement::AllowsUndefinedValue(TGrammarCategory category) const
{
	const auto allowsUndefined = [&](const CElement& member) { return member.AllowsUndefinedValue(category); };
	switch (GetKind()) {
	case TKind::Grammeme:
		return CGrammeme::Get(this, GetGrammeme()).GetCategory() != category;
	case TKind::NegatedGrammeme:
		return true;
	case TKind::ValueList:
		// The bit behind those of the grammemes stands for the undefined value: with six
		// grammemes, it is bit 6.
		return GetCategory() != category ||
		       hasBit(GetValueBits(), CGrammarCategory::Get(this, category).GetGrammemeCount());
	case TKind::AllOf:
		return std::ranges::all_of(members(), allowsUndefined);
	case TKind::AnyOf:
		return std::ranges::any_of(members(), allowsUndefined);
	case TKind::Shared:
		return sharedElement().AllowsUndefinedValue(category);
	case TKind::True:
		return true;
	case TKind::False:
		break;
	}
	return false;
}

// Enumerates the values that each condition of this expression allows and puts them to the other
// one, until one is admitted.
bool CElement::IsCompatibleWith(const CGrammarValueExpression* other) const
{
	const auto isAdmitted = [other](TGrammeme g) {
		return other == nullptr || g == UndefinedGrammeme || other->AllowsGrammeme(g);
	};
	const auto isUndefinedAdmitted = [other](TGrammarCategory c) {
		return other == nullptr || c == UndefinedGrammarCategory || other->AllowsUndefinedValue(c);
	};
	const auto isCompatible = [other](const CElement& member) { return member.IsCompatibleWith(other); };

	switch (GetKind()) {
	case TKind::Grammeme:
		return isAdmitted(GetGrammeme());
	case TKind::NegatedGrammeme: {
		const TGrammarCategory number = CGrammeme::Get(this, GetGrammeme()).GetCategory();
		const CGrammarCategory& category = CGrammarCategory::Get(this, number);
		for (int i = 0; i < category.GetGrammemeCount(); ++i) {
			const TGrammeme grammeme = category.GetFirstGrammeme() + i;
			if (grammeme != GetGrammeme() && isAdmitted(grammeme))
				return true;
		}
		// When no other grammeme is admitted, having no value may still do, but not in a
		// predefined category.
		return category.GetKind() != TGrammarCategoryKind::Predefined && isUndefinedAdmitted(number);
	}
	case TKind::ValueList: {
		const CGrammarCategory& category = CGrammarCategory::Get(this, GetCategory());
		for (int i = 0; i < category.GetGrammemeCount(); ++i) {
			if (hasBit(GetValueBits(), i) && isAdmitted(category.GetFirstGrammeme() + i))
				return true;
		}
		return hasBit(GetValueBits(), category.GetGrammemeCount()) && isUndefinedAdmitted(GetCategory());
	}
	case TKind::AllOf:
		// Members are asked one by one and need not agree on a common value.
		return std::ranges::all_of(members(), isCompatible);
	case TKind::AnyOf:
		return std::ranges::any_of(members(), isCompatible);
	case TKind::Shared:
		return sharedElement().IsCompatibleWith(other);
	case TKind::True:
		return true;
	case TKind::False:
		break;
	}
	return false;
}

// Text.

void CElement::AppendText(CUnicodeString& text, TParentheses parentheses) const
{
	const auto appendMembers = [&](std::u16string_view separator, TParentheses memberParentheses) {
		bool isFirst = true;
		for (const CElement& member : members()) {
			if (!isFirst)
				text += separator;
			isFirst = false;
			member.AppendText(text, memberParentheses);
		}
	};

	switch (GetKind()) {
	case TKind::NegatedGrammeme:
		text += u"~";
		[[fallthrough]];
	case TKind::Grammeme:
		text += CGrammeme::Get(this, GetGrammeme()).GetName();
		break;
	case TKind::ValueList:
		appendValueList(text);
		break;
	case TKind::AllOf:
		// In the text the bar binds tighter than the comma: "a | b,  c" is an AnyOf inside an
		// AllOf. So only a list inside an AnyOf needs parentheses, as in "(a,  b) | c".
		if (parentheses == TParentheses::AroundList)
			text += u"(";
		appendMembers(u",  ", TParentheses::None);
		if (parentheses == TParentheses::AroundList)
			text += u")";
		break;
	case TKind::AnyOf:
		appendMembers(u" | ", TParentheses::AroundList);
		break;
	case TKind::Shared:
		sharedElement().AppendText(text, parentheses);
		break;
	case TKind::True:
		text += u"true";
		break;
	case TKind::False:
		text += u"false";
		break;
	}
}

void CElement::appendValueList(CUnicodeString& text) const
{
	const CGrammarCategory& category = CGrammarCategory::Get(this, GetCategory());
	const int valueCount = category.GetGrammemeCount();
	bool isEmpty = true;
	// Runs one step past the grammemes, to the bit of the undefined value, which is written as the
	// category's name after a minus.
	for (int i = 0; i <= valueCount; ++i) {
		if (!hasBit(GetValueBits(), i))
			continue;
		text += isEmpty ? u"(" : u" | ";
		isEmpty = false;
		if (i < valueCount)
			text += CGrammeme::Get(this, category.GetFirstGrammeme() + i).GetName();
		else
			(text += u"-") += category.GetName();
	}
	// No value has opened a parenthesis in this case, so this text brings its own for the common
	// closing one.
	if (isEmpty)
		(text += u"EMPTY(") += category.GetName();
	text += u")";
}

CUnicodeString CGrammarValueExpression::ToText() const
{
	CUnicodeString text;
	root.AppendText(text, CElement::TParentheses::None);
	return text;
}

void WriteGrammarValueExpression(CXmlLog& log, const CGrammarValueExpression* expression, std::u16string_view name)
{
	// The text is built only if the log will take it.
	if (log.IsEnabled() && expression != nullptr)
		log.AddStringAttribute(name, expression->ToText());
}
