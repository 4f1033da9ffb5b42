/*
 * Simulates a compiled automaton on a text by carrying the set of all states that can be reached,
 * so no branch is ever retried. Step makes one move; run repeats it for Matches and BlocksAccept,
 * while MatchPrefix and MatchWithCaptures call it themselves to look at the sets in between. For
 * captures a forward pass stores the set behind each character, and assignBlocks then walks back
 * through these sets. The spans found are indexed by named block, and BlocksAccept and
 * BuildFromTemplate expect them in that order.
 */
#include "dictionary/rules/RegularExpression.h"

#include "dictionary/file/ObjectLog.h"

static char16_t normalized(char16_t character)
{
	constexpr char16_t noBreakSpace = u'\u00A0';
	return character == noBreakSpace ? u' ' : character;
}

bool CRegularExpression::IsTrivialBlock() const
{
	// Two literals leave one gap between them, so a single block is inserted with nothing around
	// it.
	const CObjectIdArray& texts = literals();
	return texts.Count() == 2 && textOf(texts[0]).empty() && textOf(texts[1]).empty();
}

// Null means that no transition reads this character. The symbol is looked up as given; Step and
// assignBlocks normalize it first.
const CStateTransitions* CRegularExpression::findSymbol(char16_t symbol) const
{
	const CKeyedHashTable::CEntry* entry = symbols().Find(static_cast<std::uint16_t>(symbol));
	if (entry == nullptr)
		return nullptr;
	const auto* record = ResolveObjectId<CSymbolRecord>(this, entry->Value);
	Verify(record != nullptr && record->ValueCount == 1, "a symbol of a regular expression has one record");
	return &record->Transitions;
}

CStateSet CRegularExpression::GetSymbolPrevStates(char16_t symbol) const
{
	const CStateTransitions* transitions = findSymbol(symbol);
	return transitions != nullptr ? transitions->PrevStates : CStateSet();
}

CStateSet CRegularExpression::GetSymbolNextStates(char16_t symbol) const
{
	const CStateTransitions* transitions = findSymbol(symbol);
	return transitions != nullptr ? transitions->NextStates : CStateSet();
}

CStateSet CRegularExpression::UniteNextStates(const CStateSet& set) const
{
	CStateSet next;
	set.ForEach([&, &table = states()](int state) { next |= table[state].NextStates; });
	return next;
}

CStateSet CRegularExpression::UnitePrevStates(const CStateSet& set) const
{
	CStateSet previous;
	set.ForEach([&, &table = states()](int state) { previous |= table[state].PrevStates; });
	return previous;
}

CStateSet CRegularExpression::Step(const CStateSet& set, char16_t character) const
{
	// A move must suit both the state and the symbol. With the set {1, 3}, a symbol read from {1}
	// and leading to {2}, and state 1 followed by {2, 4}, the answer is {2}: state 3 can't read
	// the symbol, and 4 isn't entered by it.
	const CStateTransitions* symbol = findSymbol(normalized(character));
	return symbol != nullptr ? UniteNextStates(set & symbol->PrevStates) & symbol->NextStates : CStateSet();
}

CStateSet CRegularExpression::run(CStateSet set, std::u16string_view text) const
{
	for (const char16_t character : text) {
		set = Step(set, character);
		// No character leads out of an empty set, so the rest of the text can't change the answer.
		if (set.IsEmpty())
			break;
	}
	return set;
}

bool CRegularExpression::Matches(std::u16string_view text) const
{
	// For an empty text this asks whether some initial state is also final.
	return run(initialStates, text).Intersects(finalStates);
}

std::optional<int> CRegularExpression::MatchPrefix(std::u16string_view text) const
{
	CStateSet set = initialStates;
	for (std::size_t length = 1; length <= text.size(); ++length) {
		set = Step(set, text[length - 1]);
		if (set.IsEmpty())
			break;
		if (set.Intersects(finalStates))
			return static_cast<int>(length);
	}
	return {};
}

bool CRegularExpression::MatchWithCaptures(std::u16string_view text, CArray<CTextSpan>& spans) const
{
	// An empty text takes the general way, which leaves the span at -1 instead of 0.
	if (IsTrivialBlock() && !text.empty()) {
		if (!Matches(text))
			return false;
		spans.assign(1, {0, static_cast<std::int32_t>(text.size())});
		return true;
	}

	CArray<CStateSet> forward; // behind each character
	forward.reserve(text.size());
	CStateSet set = initialStates;
	for (const char16_t character : text) {
		set = Step(set, character);
		if (set.IsEmpty())
			return false;
		forward.push_back(set);
	}
	if (!set.Intersects(finalStates))
		return false;
	spans.assign(namedBlocks().Count(), {});
	assignBlocks(text, forward, spans);
	return true;
}

// Follows one accepting path back from the end: of all states that would do, the lowest each time.
void CRegularExpression::assignBlocks(std::u16string_view text, std::span<const CStateSet> forward,
                                      CArray<CTextSpan>& spans) const
{
	// Some candidate is in forward[k] at each step: the caller has checked this for the last
	// character, and each state reached later has a predecessor in the set before it. This relies
	// on PrevStates in the table mirroring NextStates.
	CStateSet candidates = finalStates;
	for (int k = static_cast<int>(text.size()) - 1; k >= 0; --k) {
		const int state = (candidates & forward[k]).GetLowest();
		if (const CKeyedHashTable::CEntry* entry = blocksOfStates().Find(state)) {
			CTextSpan& span = spans[entry->Value];
			// Positions come in descending order, so a block that takes characters 1 and 2 gets
			// {2, 3} and then {1, 3}. An unset span is replaced, since its -1 would win as the
			// minimum.
			span = span.IsEmpty() ? CTextSpan{k, k + 1} : CTextSpan{std::min(span.Begin, k), std::max(span.End, k + 1)};
		}
		// Not null, as the forward pass has already stepped over this character.
		const CStateTransitions& symbol = *findSymbol(normalized(text[k]));
		candidates = UnitePrevStates(CStateSet::Of(state) & symbol.NextStates) & symbol.PrevStates;
	}
}

bool CRegularExpression::HasSameNamedBlocks(const CRegularExpression& other) const
{
	// Names are compared as texts and in order, because a span is tied to its block by index
	// alone.
	return std::ranges::equal(
		namedBlocks(), other.namedBlocks(), {}, [this](const CNamedBlock& block) { return textOf(block.Name); },
		[&other](const CNamedBlock& block) { return other.textOf(block.Name); });
}

bool CRegularExpression::BlocksAccept(std::u16string_view text, std::span<const CTextSpan> spans) const
{
	for (std::size_t i = 0; i < spans.size(); ++i) {
		const CNamedBlock& block = namedBlocks()[static_cast<int>(i)];
		// An unset span begins at -1, which substr would reject as out of range.
		const std::u16string_view part =
			spans[i].IsEmpty() ? std::u16string_view() : text.substr(spans[i].Begin, spans[i].End - spans[i].Begin);
		// The block runs on the common transition table, but from its own initial states to its
		// own final ones. A block that took nothing passes only if it accepts the empty text.
		if (!run(block.InitialStates, part).Intersects(block.FinalStates))
			return false;
	}
	return true;
}

CUnicodeString CRegularExpression::BuildFromTemplate(std::u16string_view text, std::span<const CTextSpan> spans) const
{
	CUnicodeString result;
	// Needs an expression with literals, one more than there are insertions. With the literals
	// "(", "-", ")", the insertions 1, 0 and the spans {0, 2}, {2, 4} of "ab12", the result is
	// "(12-ab)".
	for (int i = 0; i < namedBlocks().Count(); ++i) {
		result += textOf(literals()[i]);
		const CTextSpan& span = spans[insertions()[i]];
		if (!span.IsEmpty())
			result += text.substr(span.Begin, span.End - span.Begin);
	}
	return result += textOf(literals()[literals().Count() - 1]);
}

static void writeStates(CXmlLog& log, std::u16string_view firstName, const CStateSet& first,
                        std::u16string_view secondName, const CStateSet& second)
{
	WriteBitSetAttribute(log, first.Words(), firstName);
	WriteBitSetAttribute(log, second.Words(), secondName);
}

void WriteRegularExpression(CXmlLog& log, const CRegularExpression& expression)
{
	const auto yesNo = [](bool flag) { return flag ? u"yes" : u"no"; };
	log.OpenNode(u"RegularExpression", u"Pattern");
	log.AddStringAttribute(u"IsForSynthesis", yesNo(expression.IsForSynthesis()));
	log.AddStringAttribute(u"IsTrivialBlock", yesNo(expression.IsTrivialBlock()));
	log.AddStringAttribute(u"IsEmpty", yesNo(expression.IsEmpty()));
	writeStates(log, u"InitialStates", expression.GetInitialStates(), u"FinalStates", expression.GetFinalStates());

	log.OpenNode(u"Transitions", {}, nullptr, XNF_KeepOrder);
	int number = 0;
	for (const CStateTransitions& state : expression.states()) {
		log.OpenNode(u"Transition", {}, nullptr, XNF_KeepOrder);
		log.AddStringAttribute(u"State", UnicodeStr(number++), XPF_IsPreview);
		writeStates(log, u"PrevStates", state.PrevStates, u"NextStates", state.NextStates);
		log.CloseNode();
	}
	log.CloseNode();

	log.OpenNode(u"Symbols");
	// The counter is an int because a char16_t would wrap to 0 after 0xFFFF and the loop would
	// never end.
	for (int symbol = 0; symbol <= 0xFFFF; ++symbol) {
		const char16_t character = static_cast<char16_t>(symbol);
		const CStateTransitions* transitions = expression.findSymbol(character);
		if (transitions == nullptr)
			continue;
		log.OpenNode(u"Symbol", {}, nullptr, XNF_KeepOrder);
		log.AddStringAttribute(u"Symbol", {&character, 1}, XPF_IsPreview);
		writeStates(log, u"PrevStates", transitions->PrevStates, u"NextStates", transitions->NextStates);
		log.CloseNode();
	}
	log.CloseNode();

	log.OpenNode(u"NamedBlocks", {}, nullptr, XNF_KeepOrder);
	for (const auto& block : expression.namedBlocks()) {
		log.OpenNode(expression.textOf(block.Name), {}, nullptr, XNF_KeepOrder);
		writeStates(log, u"InitialStates", block.InitialStates, u"FinalStates", block.FinalStates);
		log.CloseNode();
	}
	log.CloseNode();

	log.OpenNode(u"UnnamedBlocks", {}, nullptr, XNF_KeepOrder);
	for (const TObjectId literal : expression.literals()) {
		log.OpenNode(expression.textOf(literal), {}, nullptr, XNF_KeepOrder);
		log.CloseNode();
	}
	log.CloseNode();
	log.CloseNode();
}
