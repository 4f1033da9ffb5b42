/*
 * Reads the notation of word order by recursive descent into plain structures, without looking up
 * whether the names exist. The parser keeps the unread remainder in a view and shortens it from
 * the front, so the text must outlive the parser. Places splits a whole order at the core; Term
 * reads one name or group with what is attached to it, and calls itself for the members of groups.
 * Whatever doesn't fit ends in an error that quotes the remainder.
 */
#include "dictionary_writer/OrderNotation.h"

#include "dictionary_writer/Signs.h"

namespace DictionaryWriter {

namespace {

class COrderParser {
public:
	explicit COrderParser(std::u16string_view text) : text(text), rest(text) {}

	COrderPlaces Places()
	{
		COrderPlaces places;
		bool hasCore = false;
		do {
			// Places go to the left until the core was read, then to the right. An empty text
			// fails in place(), which needs a name.
			if (takeWord(u"core"))
				expect(!std::exchange(hasCore, true), "one core only");
			else
				(hasCore ? places.Right : places.Left).push_back(place());
		} while (TakeSign(rest, u','));
		ExpectEnd();
		expect(hasCore, "the core");
		return places;
	}

	COrderTerm Term()
	{
		COrderTerm term = nameOrGroup();
		if (TakeSign(rest, u'['))
			term.ChildCondition = condition();
		if (takeWord(u"if")) {
			expectSign(u'[');
			term.ParentCondition = condition();
		}
		if (TakeSign(rest, u'-'))
			term.Weight = -number();
		return term;
	}

	void ExpectEnd() const { expect(TrimmedView(rest).empty(), "the end"); }

private:
	const std::u16string_view text;
	std::u16string_view rest;

	COrderPlace place()
	{
		COrderPlace place;
		place.Term = Term();
		place.IsObligatory = TakeSign(rest, u'!');
		if (takeWord(u"as"))
			place.Position = name();
		return place;
	}

	COrderTerm nameOrGroup()
	{
		using enum COrderElement::TKind;
		COrderTerm term;
		if (TakeSign(rest, u'{')) {
			term.Members.push_back(Term());
			takeFurtherMembers(term, u',');
			term.Kind = FreeGroup;
			expectSign(u'}');
		} else if (TakeSign(rest, u'(')) {
			term.Members.push_back(Term());
			// Without its separator this takes nothing and answers false, so the next one is
			// tried. Once a separator was found, a different one fails at the closing bracket: (A
			// | B + C) is refused. A single member in brackets keeps the default kind.
			if (takeFurtherMembers(term, u'|'))
				term.Kind = RepeatableChoice;
			else if (takeFurtherMembers(term, u'+'))
				term.Kind = Sequence;
			else
				takeFurtherMembers(term, u',');
			expectSign(u')');
		} else {
			term.Name = name();
		}
		return term;
	}

	bool takeFurtherMembers(COrderTerm& group, char16_t separator)
	{
		while (TakeSign(rest, separator))
			group.Members.push_back(Term());
		return group.Members.size() > 1;
	}

	std::u16string condition()
	{
		// A condition ends at the first closing bracket and can't contain one. Without any, the
		// whole remainder is taken and the next line fails.
		const std::u16string result(take(rest.substr(0, rest.find(u']'))));
		expectSign(u']');
		return result;
	}

	std::int32_t number()
	{
		const std::u16string_view digits = nextWord();
		// Six digits at most, so that std::stoi can't overflow.
		expect(!digits.empty() && digits.size() <= 6 && digits.find_first_not_of(u"0123456789") == digits.npos,
		       "a number of units");
		return std::stoi(Utf8Str(take(digits)));
	}

	std::u16string name()
	{
		const std::u16string_view word = nextWord();
		expect(!word.empty(), "a name");
		return std::u16string(take(word));
	}

	// Compares the whole next word, so a name that merely begins with "if" is left alone. The word
	// is consumed only if it matches.
	bool takeWord(std::u16string_view word) { return nextWord() == word && !take(word).empty(); }

	std::u16string_view nextWord()
	{
		rest = TrimmedView(rest);
		return rest.substr(0, rest.find_first_of(u" \t\n,|+-!()[]{}"));
	}

	std::u16string_view take(std::u16string_view beginning)
	{
		rest.remove_prefix(beginning.size());
		return beginning;
	}

	void expectSign(char16_t sign) { expect(TakeSign(rest, sign), std::string{'"', static_cast<char>(sign), '"'}); }

	void expect(bool isThere, const std::string& what) const
	{
		if (!isThere)
			GenerateInternalError("the order \"" + Utf8Str(text) + "\" needs " + what + " before \"" + Utf8Str(rest) +
			                      '"');
	}
};

} // namespace

COrderPlaces ParseOrder(std::u16string_view text) { return COrderParser(text).Places(); }

COrderTerm ParseOrderTerm(std::u16string_view text)
{
	COrderParser parser(text);
	COrderTerm term = parser.Term();
	// Term stops behind one term, so a comma or an exclamation mark after it is refused only here.
	parser.ExpectEnd();
	return term;
}

} // namespace DictionaryWriter
