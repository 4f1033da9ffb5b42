/*
 * Tests the reader of compiled rule words against the writer that assembles them. An item is a
 * kind, a length in bytes and its operands; opening a CItem confines the stream to that item, and
 * its destruction gives the place back to the item around it, so items must close in reverse
 * order. Reads have to follow the order in which operands were written. Further tests damage the
 * words, point the stream outside its dictionary, hand the writer impossible rules and look up
 * rules in the lists of a language.
 */
#include "dictionary/rules/CompiledRules.h"
#include "support/RuleCases.h"

using namespace DictionaryWriter::Rules;

class RuleStream : public CRuleTest {
protected:
	using enum TRuleItemKind;
	using TWords = std::vector<std::int32_t>;

	TWords assemble(const COperand& item) { return Assemble(item, grammar); }
};

TEST_F(RuleStream, ReadsWhatWasAssembled)
{
	const TWords words = assemble(COperand::Sequence(
		CheckOr, {COperand::Item(CheckProperty, {COperand::Text(u""), COperand::Text(u"a"), COperand::Text(u"ab"),
	                                             COperand::Text(u"abc"), COperand::Word(0x7'0005)}),
	              COperand::Item(CheckNot, {COperand::Unread(), COperand::Unread()}),
	              COperand::Item(VerifyGrammemes, {COperand::Bound("x"), COperand::Bound("y"), CVariable("x"), Current,
	                                               COperand::CategoryAndMask({u"Verb", u"Article"}),
	                                               COperand::Class(u"cat"), COperand::SemanticSlot(u"")})}));
	CRuleStream stream(words, dictionary());
	{
		const CRuleStream::CItem whole(stream);
		{
			const CRuleStream::CItem item(stream);
			EXPECT_EQ(item.Kind(), CheckProperty);
			for (const std::u16string_view text : {u"", u"a", u"ab", u"abc"})
				EXPECT_EQ(stream.ReadText(), text);
			// Two words of header, then the texts: 16-bit characters with a terminator, filled up
			// to whole words. "ab" needs three characters and so two words, "abc" needs four and
			// also two.
			EXPECT_EQ(stream.Cursor() - item.Start(), 2 + 1 + 1 + 2 + 2);
			// Just the lower half of the word 0x7'0005 is the code.
			EXPECT_EQ(stream.ReadCode(), 5);
			EXPECT_TRUE(stream.IsAtSequenceEnd());
		}
		// The inner item has closed with its scope, so the enclosing one is current again.
		EXPECT_EQ(stream.CurrentItem(), whole.Start());
		// The operands of this item were written as unread, so it is passed over by its length.
		stream.SkipItem();
		EXPECT_FALSE(stream.IsAtSequenceEnd());
		const CRuleStream::CItem item(stream);
		// Variables are numbered in the order in which they are first bound: x is 1, y is 2, and
		// the later use of x gives 1 again.
		for (const int variable : {1, 2, 1, CurrentRuleVariable})
			EXPECT_EQ(stream.ReadVariable(), variable);
		const TGrammarCategory category = stream.ReadGrammarCategory();
		EXPECT_EQ(category, dictionary().FindCategoryByName(u"PartOfSpeech"));
		EXPECT_TRUE(std::ranges::equal(stream.ReadGrammemeMask(category), std::array{0b1010u}));
		EXPECT_EQ(&stream.ReadClass(), make("cat").Root->Class);
		EXPECT_EQ(stream.ReadSemanticSlot(), UndefinedSemanticSlot);
	}
	EXPECT_EQ(stream.Cursor(), words.data() + words.size());
}

TEST_F(RuleStream, RefusesWhatIsDamaged)
{
	const auto item = [](CRuleStream& s) { s.SkipItem(); };
	// The faults are small: {42, 8, 0} claims two words of operands but has one, {42, 2, 0} ends
	// inside a word, 0x41'0041 is two characters without a terminator, and a mask of 33 bits needs
	// a second word.
	const struct {
		const char* Fault;
		TWords Body; // of an item, with a sound neighbour behind it
		std::function<void(CRuleStream&)> Read;
	} cases[] = {
		{"no operand", {}, &CRuleStream::ReadWord},
		{"half a header", {42}, item},
		{"longer than the item around it", {42, 8, 0}, item},
		{"negative length", {42, -8}, item},
		{"length inside a word", {42, 2, 0}, item},
		{"text without end", {0x41'0041}, &CRuleStream::ReadText},
		{"no text", {}, &CRuleStream::ReadText},
		{"short mask", {0}, [](CRuleStream& s) { s.ReadMask(33); }},
		{"huge mask", {0}, [](CRuleStream& s) { s.ReadMask(INT32_MAX); }},
		{"negative mask", {0}, [](CRuleStream& s) { s.ReadMask(-1); }},
		{"huge variable", {MaxRuleVariable + 1}, &CRuleStream::ReadVariable},
		{"negative variable", {-3}, &CRuleStream::ReadVariable},
		{"unknown function", {10}, &CRuleStream::ReadFunction},
		{"update among checks", {static_cast<int>(TRuleFunction::Pro)}, &CRuleStream::ReadFunction},
		{"unknown class", {1000}, &CRuleStream::ReadClass},
		{"no class", {UndefinedClass}, &CRuleStream::ReadClass},
		{"unknown grammeme", {1000}, &CRuleStream::ReadGrammeme},
		{"semanteme without a table", {1000}, &CRuleStream::ReadSemanteme},
		{"unknown slot", {1000}, &CRuleStream::ReadSurfaceSlot},
		{"jump out", {0}, [](CRuleStream& s) { s.Seek(s.Cursor() + 2); }},
	};
	for (const auto& c : cases) {
		TWords words = {static_cast<int>(CheckFunction), static_cast<int>(4 * c.Body.size())};
		words.insert(words.end(), c.Body.begin(), c.Body.end());
		// Readable words behind the item: a read past its end would succeed unless the stream
		// itself respects the item's length.
		words.insert(words.end(), 4, 0);
		CRuleStream stream(words, dictionary());
		const CRuleStream::CItem open(stream);
		EXPECT_THROW(c.Read(stream), CInternalException) << c.Fault;
	}

	// Sound but nested 300 deep. The reader has to stop at some depth with an exception before
	// recursion uses up the stack.
	COperand deep = COperand::Item(NOP, {});
	for (int i = 0; i < 300; ++i)
		deep = COperand::Item(CheckNot, {deep});
	const TWords words = assemble(deep);
	CRuleStream stream(words, dictionary());
	const std::function<void()> descend = [&] {
		// Stays open during the recursion, so the number of open items grows with the depth.
		const CRuleStream::CItem open(stream);
		if (open.Kind() != NOP)
			descend();
	};
	EXPECT_THROW(descend(), CInternalException);
}

TEST_F(RuleStream, StaysInsideItsDictionary)
{
	// The second word is the length, far more than the dictionary has behind this record.
	const auto endless = grammar.Image.Add(DictionaryWriter::CRecord().Int32(83).Int32(0x1000'0000));
	EXPECT_THROW(CRuleStream(compiledDictionary().Get<void>(endless)), CInternalException);
	// A local array, so the pointer leads into no dictionary.
	const std::int32_t elsewhere[] = {84, 0};
	EXPECT_THROW(CRuleStream{static_cast<const void*>(elsewhere)}, CInternalException);
}

TEST_F(RuleStream, WriterRefusesRulesThatCouldNeverWork)
{
	using DictionaryWriter::Rules::Production, DictionaryWriter::Rules::CheckChild;
	// The misspelt "nuon" is bound by no condition, so the action could never find a node.
	EXPECT_THROW(assemble(Production(CheckChild("noun"), ModifyVariable("nuon", {}))), CInternalException);
	EXPECT_THROW(assemble(COperand::Class(u"dog")), CInternalException);
	// The two grammemes belong to different categories, but one mask covers a single category.
	EXPECT_THROW(assemble(COperand::CategoryAndMask({u"Noun", u"Plural"})), CInternalException);
	EXPECT_THROW(FirstOf({FirstOf({})}), CInternalException);
}

TEST_F(RuleStream, RulesOfALanguageAreFoundInTheirLists)
{
	DictionaryWriter::CTransformationRules& rules = grammar.TransformationRules;
	// Without alternatives this body can never apply. Three of the rules share it, so their
	// pointers to it are compared below.
	const auto body = rules.Body(FirstOf({}));
	rules.AddAnalysisRule({.Name = u"Down", .Body = body, .IsUsedWithoutTranslation = false});
	// Has no body, which reads back as a null pointer.
	rules.AddAnalysisRule({.Name = u"Up", .VisitsParentsFirst = false, .IsUsedForProform = true});
	rules.AddTranslationRule({.Name = u"ToRussian", .TargetLanguages = {1049}, .Body = body});
	rules.AddSynthesisRule({.Name = u"Tense", .Body = body, .VisitsParentsFirst = true});

	const auto flagsOf = [](const CAnalysisRule* rule) {
		return std::tuple(rule->VisitsParentsFirst(), rule->IsUsedForProform(), rule->IsUsedWithoutTranslation());
	};
	const CObjectList<CAnalysisRule>& analysis = GetAnalysisRules(dictionary());
	ASSERT_EQ(analysis.Count(), 2);
	EXPECT_EQ(flagsOf(analysis[0]), std::tuple(true, false, false));
	EXPECT_EQ(flagsOf(analysis[1]), std::tuple(false, true, true));
	EXPECT_EQ(GetRuleDebugInfo(analysis[1]).Name(), u"Up");
	EXPECT_EQ(analysis[1]->GetBody(), nullptr);
	EXPECT_EQ(GetTranslationRules(dictionary())[0]->GetBody(), analysis[0]->GetBody());
	EXPECT_TRUE(GetSynthesisRules(dictionary())[0]->VisitsParentsFirst());

	CMeaningTree tree = make("cat");
	CRuleInterpreter interpreter(u"AnalysisRules");
	// Starts at 5 to show that ApplyRule resets the quality even when it applies nothing.
	CQuality quality(5);
	EXPECT_FALSE(interpreter.ApplyRule(CRuleStream(analysis[0]->GetBody()), TTransformationRuleKind::Analysis, tree,
	                                   *tree.Root, quality));
	EXPECT_EQ(quality, CQuality());
}
