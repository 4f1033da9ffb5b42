/*
 * Turns the values of two enumerations into text. The kinds go through a switch, so their values
 * may have gaps, while the word types index a table, so the order of its names counts.
 */
#include "lexical/graph/SegmentKinds.h"

std::u16string_view GetSegmentKindName(TLexicalSegmentKind kind)
{
#define KIND(name)                  \
	case TLexicalSegmentKind::name: \
		return u"" #name
	switch (kind) {
		KIND(Word);
		KIND(Number);
		KIND(RigidForm);
		KIND(Emergency);
		KIND(Acronym);
		KIND(PersonalName);
		KIND(GeographicalName);
		KIND(StreetName);
		KIND(CompanyName);
		KIND(Initials);
		KIND(Enumeration);
		KIND(Footnote);
		KIND(Expression);
		KIND(Space);
		KIND(Paragraph);
		KIND(LineBreak);
		KIND(Punctuator);
		KIND(BracketedPhrase);
		KIND(UnbracketedProperName);
		KIND(FormatedText);
	}
#undef KIND
	// Values between the enumerators, such as 14 or 20, end up here.
	return {};
}

std::u16string_view GetWordTypeName(SembraEngine::TLexicalWordType type)
{
	constexpr std::u16string_view names[] = {
		u"LWT_Normal",
		u"LWT_Number",
		u"LWT_Special",
		u"LWT_Unknown",
		u"LWT_Grammar",
		u"LWT_Punctuator",
		u"LWT_BracketedOrUnknown",
		u"LWT_NoCore",
		u"LWT_Space",
		u"LWT_LineBreak",
		u"LWT_Paragraph",
		u"LWT_Count",
	};
	// LWT_Count itself passes, since the table has a name for it too.
	Verify(type >= 0 && type <= SembraEngine::LWT_Count, "a segment of no known type");
	return names[type];
}
