/*
 * Reads text with annotations written among its words, and turns it into items and brackets. Parse
 * and ParseSyntax take one construct after another; parseNextConstruct chooses the method by the
 * first token, and that method reads the rest from the shared reader. The state links the
 * constructs: a prefix leaves an item pending that the next word or brace fills, and an annotation
 * behind an item must fit what came before it. Mistakes are thrown with their position. Parse lets
 * them out and resolves names at the end, while ParseSyntax goes on behind them and leaves names
 * unresolved.
 */
#include "lexical/markup/DebugMarkupParser.h"

#include "dictionary/SemanticDictionary.h"

CParserException::CParserException(std::u16string_view message, int position)
	: CException(Utf8Str(message) + " in position " + std::to_string(position)), position(position)
{
}

void CDebugMarkupParser::CheckOrThrow(bool condition, int position, std::u16string_view message)
{
	if (!condition)
		throw CParserException(message, position);
}

void CDebugMarkupParser::expect(TDebugMarkupToken kind, std::u16string_view message)
{
	// Done before the call below, since C++ doesn't fix the order in which arguments are
	// evaluated, and the position depends on whether the token was accepted.
	const bool isThere = reader.Accept(kind);
	CheckOrThrow(isThere, reader.Position(), message);
}

// Tells labels from other names: only whether the name can be read as a number counts, and the
// number itself is dropped.
static bool isLabelNumber(std::u16string_view name)
{
	std::int32_t number = 0;
	return ParseNumber(name, number);
}

static CDebugMarkupName nameOfToken(const CDebugMarkupToken& token) { return {token, token.Text}; }

// --- The whole text

void CDebugMarkupParser::Reset(std::u16string_view newText, int newBaseOffset)
{
	Verify(dictionary != nullptr, "debug markup needs a dictionary");
	state = DMS_None;
	// This points into the items, and openBrackets into the brackets, so they must be cleared
	// together with their owners.
	currentItem = nullptr;
	openConstructions.clear();
	items.clear();
	openBrackets.clear();
	brackets.clear();
	text = newText;
	baseOffset = newBaseOffset;
	reader = CDebugMarkupReader(text, dictionary->SeparatorCharacters());
}

void CDebugMarkupParser::Parse(std::u16string_view newText, int newBaseOffset)
{
	Reset(newText, newBaseOffset);
	// Tests the token read last, so the end token still goes through parseNextConstruct, where
	// checkEnd looks for what was left open.
	while (token().Kind != DMT_End)
		parseNextConstruct();
	// Reached only if the whole text was read without a mistake.
	resolveNames();
}

void CDebugMarkupParser::ParseSyntax(std::u16string_view newText)
{
	Reset(newText, 0);
	while (token().Kind != DMT_End) {
		try {
			parseNextConstruct();
		} catch (const CParserException&) {
			// Reading goes on behind the last token read. The state must be reset, or the next
			// word would fill the item of the broken prefix. If checkEnd threw, the end token is
			// the current one and the loop stops.
			state = DMS_None;
			currentItem = nullptr;
		}
	}
	dropItemWithoutText();
}

void CDebugMarkupParser::parseNextConstruct()
{
	switch (reader.NextToken()) {
	case DMT_Word:
		// Accept takes the colon, which makes the word a prefix instead of text.
		return reader.Accept(DMT_Colon) ? parseNamePrefix() : AddWord();
	case DMT_OpenParenthesis:
		// A parenthesis that opens no slot expression is text like any other word.
		return IsSlotExpressionAhead() ? ParseSlotExpression() : AddWord();
	case DMT_CloseParenthesis:
	case DMT_Comma:
	case DMT_Escaped:
		return AddWord();
	case DMT_OpenBrace:
		// Two braces open a construction, a single one opens a marked core.
		return reader.Accept(DMT_OpenBrace) ? openBracketedConstruction() : ParseMarkedCore();
	case DMT_CloseBrace:
		return CloseBracketedConstruction();
	case DMT_OpenBracket:
	case DMT_CloseBracket:
		return ParseBracket();
	case DMT_Dollar:
		return parseSurfaceSlotPrefix();
	case DMT_Quote:
		return ParseLexicalClass();
	case DMT_Less:
		return ParseGrammarValue();
	case DMT_Bar:
		return ParseLabel();
	case DMT_At:
		return ParseCoreferentialPronounLabel();
	case DMT_Hash:
		return ParseSyntaxPronounLabel();
	case DMT_Colon:
	case DMT_Greater:
		throw CParserException(u"Unexpected token " + CUnicodeString(token().Text), token().Begin);
	case DMT_End:
		return checkEnd();
	case DMT_None:
		break;
	}
	GenerateInternalError("a token of no known kind");
}

void CDebugMarkupParser::checkEnd() const
{
	CheckOrThrow(openBrackets.empty(), reader.Position(), u"There are unclosed brackets");
	CheckOrThrow(openConstructions.empty(), reader.Position(), u"There are unclosed bracketed constructions");
	checkNoSlotIsPending(reader.Position());
}

void CDebugMarkupParser::checkNoSlotIsPending(int position) const
{
	CheckOrThrow(state != DMS_SlotPending, position, u"Word is expected after surface/semantic slot");
}

// --- Items

CDebugMarkupItem& CDebugMarkupParser::addItem()
{
	// Removes what a failed prefix has left, so that at most the last item can lack text. The
	// state is left alone here, since endPrefix still has to see the old one.
	dropItemWithoutText();
	CDebugMarkupItem& item = *items.emplace_back(std::make_unique<CDebugMarkupItem>());
	item.Type = CTextMarkupItem::Word;
	item.BracketArc = innermostBracket();
	currentItem = nullptr;
	return item;
}

// A prefix has made the item of the word behind it.
CDebugMarkupItem& CDebugMarkupParser::getItemToFill() { return state == DMS_SlotPending ? *items.back() : addItem(); }

CDebugMarkupItem& CDebugMarkupParser::getAnnotatedItem() const
{
	CheckOrThrow(!items.empty(), reader.Position(), u"No words added");
	// Behind a closed construction the annotation belongs to the construction, which is not the
	// last item, because its parts follow it in the array. In other cases it belongs to the last
	// one.
	return currentItem != nullptr ? *currentItem : *items.back();
}

// A mistake may leave one behind. It is always the last, since it goes before the next one comes.
void CDebugMarkupParser::dropItemWithoutText()
{
	if (!items.empty() && !items.back()->HasText())
		items.pop_back();
}

void CDebugMarkupParser::AddWord()
{
	CDebugMarkupItem& item = getItemToFill();
	item.BeginPos = token().Begin;
	item.EndPos = token().End;
	if (token().Kind == DMT_Escaped)
		item.Escapes.push_back(token());
	state = DMS_Item;
}

void CDebugMarkupParser::ParseMarkedCore()
{
	CDebugMarkupItem& item = getItemToFill();
	item.MarkedCoreMarks.push_back(token());
	// Whatever stands before the closing brace is text of one item. The first token sets its
	// beginning and each one moves its end: words at 1 to 3 and 4 to 6 give an item from 1 to 6,
	// without the braces.
	while (reader.NextToken() != DMT_CloseBrace) {
		CheckOrThrow(token().Kind != DMT_End, reader.PreviousToken().End, u"Marked core has no closing bracket");
		if (!item.HasText())
			item.BeginPos = token().Begin;
		item.EndPos = token().End;
		if (token().Kind == DMT_Escaped)
			item.Escapes.push_back(token());
	}
	CheckOrThrow(item.HasText(), token().Begin, u"Empty marked core");
	item.MarkedCoreMarks.push_back(token());
	state = DMS_Item;
}

void CDebugMarkupParser::openBracketedConstruction()
{
	CDebugMarkupItem& item = getItemToFill();
	item.Type = CTextMarkupItem::BracketedConstituent;
	// Until it is closed, it stands where its braces do.
	item.BeginPos = reader.PreviousToken().Begin;
	item.EndPos = token().End;
	item.ConstructionMarks.push_back({item.BeginPos, item.EndPos});
	// The item is the last one, whether a prefix made it or it is new. The index is kept because
	// closing needs the items that come after it.
	openConstructions.push_back(items.size() - 1);
	state = DMS_None;
}

void CDebugMarkupParser::CloseBracketedConstruction()
{
	const int begin = token().Begin;
	expect(DMT_CloseBrace, u"Bracketed construction end is expected");
	CheckOrThrow(!openConstructions.empty(), token().Begin, u"No bracketed construction to close");
	checkNoSlotIsPending(begin);
	// Without this, an item without text could pass for the content of the construction, or supply
	// its end.
	dropItemWithoutText();
	const std::size_t index = openConstructions.back();
	// Removed before the checks below, so that ParseSyntax counts the construction as closed even
	// if one of them throws.
	openConstructions.pop_back();
	// The content comes after the construction in the array: with the construction at index 2 and
	// 3 items in all, there is none.
	CheckOrThrow(index + 1 < items.size(), begin, u"Empty bracketed constructions are not allowed");

	CDebugMarkupItem& construction = *items[index];
	// From here on the construction covers its content instead of its braces. Inner constructions
	// were closed earlier, so their ends are final.
	construction.BeginPos = items[index + 1]->BeginPos;
	construction.EndPos = items.back()->EndPos;
	construction.ConstructionMarks.push_back({begin, token().End});
	// Brackets opened inside must be closed inside, and none from outside may be closed there.
	// Then the innermost bracket is the same as when the construction was opened.
	CheckOrThrow(innermostBracket() == construction.BracketArc, begin,
	             u"Extra/missing constituent brackets in bracketed construction");
	state = DMS_Item;
	currentItem = &construction;
}

void CDebugMarkupParser::ParseBracket()
{
	const int position = token().Begin;
	const bool isOpening = token().Kind == DMT_OpenBracket;
	if (isOpening) {
		// The depth is taken before this bracket joins the open ones: the outermost has 0, one
		// directly inside it has 1.
		brackets.push_back(std::make_unique<CTextMarkupBracket>(CTextMarkupBracket{
			.Begin = position, .Parent = innermostBracket(), .Depth = static_cast<std::int32_t>(openBrackets.size())}));
		openBrackets.push_back(brackets.back().get());
	} else {
		CheckOrThrow(!openBrackets.empty(), position, u"Closing bracket without opening bracket");
		openBrackets.back()->End = position;
		openBrackets.pop_back();
	}
	// Checked only after the bracket is recorded, so that pairs still match when ParseSyntax goes
	// on after the mistake.
	CheckOrThrow(state != DMS_SlotPending, position, u"Unexpected bracket after surface/semantic slot");
	CheckOrThrow(isOpening || reader.PreviousToken().Kind != DMT_OpenBracket, position,
	             u"Empty brackets are not allowed");
	state = DMS_None;
	currentItem = nullptr;
}

// --- What stands before an item

static CDebugMarkupName& semanticSlotOrParentLabel(CDebugMarkupItem& item, std::u16string_view name)
{
	// A numeric name, such as 12, is the label of the parent; any other is a semantic slot.
	return isLabelNumber(name) ? item.ParentLabel : item.SemanticSlotName;
}

void CDebugMarkupParser::endPrefix(int begin, std::u16string_view messageIfSecond)
{
	// The state is still that from before this prefix. With two prefixes in a row, the second
	// finds the first one pending, and this throws.
	CheckOrThrow(state != DMS_SlotPending, begin, messageIfSecond);
	state = DMS_SlotPending;
}

void CDebugMarkupParser::parseSurfaceSlotName(CDebugMarkupName& slot)
{
	const int begin = token().Begin;
	expect(DMT_Word, u"Name of surface slot is expected");
	// The interval starts at the dollar, which is the current token on entry, but the name is the
	// word alone.
	slot = {{begin, token().End}, token().Text};
}

void CDebugMarkupParser::parseSurfaceSlotPrefix()
{
	CDebugMarkupName& slot = addItem().SurfaceSlotName;
	parseSurfaceSlotName(slot);
	expect(DMT_Colon, u"Colon is expected");
	slot.End = token().End;
	endPrefix(slot.Begin, u"Surface slot is not expected");
}

// Its colon is read already.
void CDebugMarkupParser::parseNamePrefix()
{
	const CDebugMarkupToken& word = reader.PreviousToken();
	semanticSlotOrParentLabel(addItem(), word.Text) = {{word.Begin, token().End}, word.Text};
	endPrefix(word.Begin, u"Semantic slot or parent label are not expected");
}

bool CDebugMarkupParser::IsSlotExpressionAhead() const
{
	int words = 0, commas = 0;
	// Works on a copy of the reader, so that nothing is consumed whatever the answer.
	for (CDebugMarkupReader ahead = reader;;) {
		const TDebugMarkupToken kind = ahead.NextToken();
		if (kind == DMT_OpenParenthesis || kind == DMT_End)
			return false;
		if (kind == DMT_CloseParenthesis)
			return ahead.Accept(DMT_Colon) && words == commas + 1;
		words += kind == DMT_Word;
		commas += kind == DMT_Comma;
	}
}

void CDebugMarkupParser::ParseSlotExpression()
{
	CDebugMarkupItem& item = addItem();
	item.SlotExpressionMarks.push_back(token());
	// Elements and delimiters must alternate, beginning with an element. The look ahead doesn't
	// ensure that: in "(a b,):" the counts fit, but b comes where a delimiter is due. A dollar and
	// its name are one element, read in one round.
	for (bool isElementDue = true;; isElementDue = !isElementDue) {
		const TDebugMarkupToken kind = reader.NextToken();
		if (kind == DMT_Dollar || kind == DMT_Word) {
			CheckOrThrow(isElementDue, token().Begin, u"No delimiter");
			parseSlotExpressionElement(item);
		} else if (kind == DMT_Comma || kind == DMT_CloseParenthesis) {
			CheckOrThrow(!isElementDue, token().Begin, u"Unexpected delimiter");
			if (kind == DMT_CloseParenthesis)
				return EndSlotExpression(item);
			item.SlotExpressionMarks.push_back(token());
		} else {
			throw CParserException(u"Unexpected token in slot expression" + CUnicodeString(token().Text),
			                       reader.Position());
		}
	}
}

void CDebugMarkupParser::parseSlotExpressionElement(CDebugMarkupItem& item)
{
	if (token().Kind == DMT_Dollar) {
		CheckOrThrow(!item.SurfaceSlotName.IsPresent(), token().Begin, u"Duplicate semantic slot");
		return parseSurfaceSlotName(item.SurfaceSlotName);
	}
	CDebugMarkupName& element = semanticSlotOrParentLabel(item, token().Text);
	// Each part may come once. A name and a number go together, since they fill different fields,
	// but two names don't.
	CheckOrThrow(!element.IsPresent(), token().Begin, u"Duplicate semantic slot or parent label");
	element = nameOfToken(token());
}

void CDebugMarkupParser::EndSlotExpression(CDebugMarkupItem& item)
{
	const int begin = token().Begin;
	expect(DMT_Colon, u"Colon is expected");
	item.SlotExpressionMarks.push_back({begin, token().End});
	// The opening parenthesis is the first mark, so a mistake is reported where the expression
	// begins.
	endPrefix(item.SlotExpressionMarks.front().Begin, u"Slot expression is not expected");
}

// --- What stands behind an item

void CDebugMarkupParser::endAnnotation(TState annotation, int begin, std::u16string_view messageIfMisplaced)
{
	// Relies on the order of the TState values: an annotation must come later in it than the one
	// before. Those from DMS_CoreferentialLabel on may also follow their own kind, so an item can
	// have several such labels in a row.
	const bool mayBeRepeated = annotation >= DMS_CoreferentialLabel;
	CheckOrThrow(state >= DMS_Item && (state < annotation || (state == annotation && mayBeRepeated)), begin,
	             messageIfMisplaced);
	state = annotation;
}

void CDebugMarkupParser::ParseLexicalClass()
{
	CDebugMarkupName& lexicalClass = getAnnotatedItem().LexicalClassName;
	lexicalClass = {token(), {}};
	while (reader.NextToken() != DMT_Quote) {
		CheckOrThrow(token().Kind != DMT_End, reader.Position(), u"Missing end of lexical class");
		lexicalClass.End = token().End;
		// The texts are joined with nothing in between, so what the reader skips between tokens is
		// missing from the name. Tokens of other kinds become part of it too.
		lexicalClass.Name += token().Text;
	}
	lexicalClass.End = token().End;
	CheckOrThrow(!lexicalClass.Name.empty(), reader.Position(), u"Class name is expected");
	endAnnotation(DMS_Class, lexicalClass.Begin, u"Unexpected lexical class");
}

void CDebugMarkupParser::ParseGrammarValue()
{
	CDebugMarkupItem& item = getAnnotatedItem();
	CDebugMarkupInterval& interval = item.GrammarValueInterval;
	interval = token();
	do {
		// A comma starts a new group and a bar adds to the current one: "<a|b,c>" gives a group of
		// a and b, and one of c.
		CArray<CDebugMarkupName>& group = item.GrammemeGroups.emplace_back();
		do {
			// Taken before the next token is read, so that the message points to where the name
			// should begin.
			const int position = reader.Position();
			CheckOrThrow(reader.NextToken() == DMT_Word, position, u"Class name is expected");
			group.push_back(nameOfToken(token()));
			interval.End = token().End;
		} while (reader.NextToken() == DMT_Bar);
		CheckOrThrow(token().Kind == DMT_Comma || token().Kind == DMT_Greater, reader.Position(),
		             u"Comma or right grammeme bracket is expected");
		interval.End = token().End;
	} while (token().Kind == DMT_Comma);
	endAnnotation(DMS_GrammarValue, interval.Begin, u"Unexpected grammar value");
}

void CDebugMarkupParser::ParseLabel()
{
	CDebugMarkupItem& item = getAnnotatedItem();
	CDebugMarkupInterval& interval = item.LabelInterval;
	interval = token();
	// Two bars with nothing between them clear the label. The interval is still set and covers
	// both.
	if (reader.Accept(DMT_Bar)) {
		item.UserLabel.clear();
	} else {
		expect(DMT_Word, u"Label name is expected");
		interval.End = token().End;
		item.UserLabel = token().Text;
		CheckOrThrow(isLabelNumber(item.UserLabel), interval.Begin, u"Label name must be numeric");
		expect(DMT_Bar, u"Label bracket is expected");
	}
	interval.End = token().End;
	endAnnotation(DMS_Label, interval.Begin, u"Unexpected label");
}

// What differs between the two kinds of pronoun label. The pointers to members let
// parsePronounLabel fill either pair of lists with the same code.
struct CDebugMarkupParser::CPronounLabelKind {
	TState State;
	CArray<CUnicodeString> CTextMarkupItem::*Labels;
	CArray<CDebugMarkupName> CDebugMarkupItem::*WrittenLabels;
	std::u16string_view MessageIfNameless;
	std::u16string_view MessageIfMisplaced;
};

void CDebugMarkupParser::ParseCoreferentialPronounLabel()
{
	parsePronounLabel({DMS_CoreferentialLabel, &CTextMarkupItem::CoreferentialPronounLabel,
	                   &CDebugMarkupItem::CoreferentialLabels, u"Coreferential pronoun label name is expected",
	                   u"Unexpected coreferential pronoun label"});
}

void CDebugMarkupParser::ParseSyntaxPronounLabel()
{
	parsePronounLabel({DMS_SyntaxLabel, &CTextMarkupItem::SyntaxPronounLabel, &CDebugMarkupItem::SyntaxLabels,
	                   u"Syntax pronoun label name is expected", u"Unexpected syntax pronoun label"});
}

void CDebugMarkupParser::parsePronounLabel(const CPronounLabelKind& kind)
{
	CDebugMarkupItem& item = getAnnotatedItem();
	const int begin = token().Begin;
	expect(DMT_Word, kind.MessageIfNameless);
	const std::u16string_view name = token().Text;
	CArray<CUnicodeString>& labels = item.*kind.Labels;
	// Must be found out before the name is added, or each name would look like a duplicate.
	const bool isNew = std::find(labels.begin(), labels.end(), name) == labels.end();
	labels.emplace_back(name);
	(item.*kind.WrittenLabels).push_back({{begin, token().End}, name});
	// The label is stored by now, so when this or a check below throws, the item keeps it along
	// with its place in the text.
	endAnnotation(kind.State, begin, kind.MessageIfMisplaced);
	CheckOrThrow(isLabelNumber(name), begin, u"Label name must be numeric");
	CheckOrThrow(isNew, begin, u"Duplicate pronoun label");
}
