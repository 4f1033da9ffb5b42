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
	return {};
}
