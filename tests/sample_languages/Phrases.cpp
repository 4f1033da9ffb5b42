/*
 * Judges small syntax trees written as text against the sample grammars, and lists trees that must
 * be accepted or, with a star, refused. CPhraseJudge parses a tree recursively: a word gets its
 * possible readings from the lexical models, its children are read next, and then one form is
 * chosen at each level of the word's paradigm. Each form places children in its slots and narrows
 * the grammar value of the parent by agreement. A phrase hands its surviving readings up to its
 * parent, so a tree is right when at least one reading is left at the top.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "lexical/models/EmergencyModel.h"
#include "lexical/models/NumberModel.h"
#include "lexical/models/WordModel.h"
#include "support/Languages.h"
#include "support/LexicalText.h"
#include "syntax/models/ModelVariant.h"

namespace {

// Whether a grammar has forms, slots and roles for a given tree, "sleeps(Subject cat(Determiner the))", and whether
// its words agree. Children in the same slot are conjuncts. Order and punctuation are not looked at.
class CPhraseJudge {
public:
	explicit CPhraseJudge(std::uint16_t language) : tools(language), dictionary(*tools.Context()->Dictionary) {}

	// The view is a copy, so readPhrase can eat it up without changing the caller's tree.
	bool Accepts(std::u16string_view tree) { return !readPhrase(tree).empty(); }

private:
	// One way to understand a word: a meaning, a paradigm and the grammar values still possible.
	// The value shrinks as forms are chosen and children agree, and a reading is dropped when
	// nothing is left of it.
	struct CReading {
		const CSemanticClass* Class;
		const CSyntParadigm* Paradigm;
		CGrammarValueSet Value;
	};
	using TReadings = std::vector<CReading>;
	using TChildren = std::multimap<std::u16string_view, TReadings>; // by slot

	// Must stay before the dictionary, whose initializer reads the context of these tools; members
	// are initialized in the order of their declaration.
	const CLexicalTools tools;
	const CSemanticDictionary& dictionary;

	// Cuts the next name off the front of the text and moves the view past it. From ", Object
	// cats(Pointer these)" it returns "Object" and leaves " cats(Pointer these)". A name must
	// follow the separators, as the position found is used without a check.
	static std::u16string_view takeName(std::u16string_view& text)
	{
		text.remove_prefix(text.find_first_not_of(u", "));
		const std::u16string_view name = text.substr(0, text.find_first_of(u"(), "));
		text.remove_prefix(name.size());
		return name;
	}

	// Reads one word with its bracketed children and leaves the text just behind them, which lets
	// the caller go on with the next child. Children are finished before the forms of the word are
	// chosen, because agreement needs their readings. An empty result makes the parent fail too,
	// since the child can then be placed in no slot.
	TReadings readPhrase(std::u16string_view& text)
	{
		TReadings readings = readWord(takeName(text));
		TChildren children;
		if (text.starts_with(u'(')) {
			// Each turn takes a slot name and a whole phrase; commas are skipped by the next
			// takeName. The closing bracket ends the loop, so it has to follow the last child
			// directly.
			for (text.remove_prefix(1); !text.starts_with(u')');) {
				const std::u16string_view slot = takeName(text);
				// Repeated slots stay separate entries, which is how conjuncts are told later. The
				// key is a view into the tree's text, which must outlive the map.
				children.emplace(slot, readPhrase(text));
			}
			text.remove_prefix(1);
		}
		TReadings phrases;
		for (const CReading& word : readings) {
			CArray<const CSyntParadigmLevel*> levels;
			word.Paradigm->CollectLevels(*word.Class, levels);
			chooseForms(word, levels, children, 0, phrases);
		}
		return phrases;
	}

	// Combines each lexeme found for the word with each paradigm and each of its meanings, and
	// keeps the combinations whose grammar fits. One spelling may thus yield several readings,
	// such as the verb and the noun in "saw(Subject man, Object saw(Determiner the))"; the slots
	// and forms decide between them later.
	TReadings readWord(std::u16string_view word) const
	{
		TReadings readings;
		const auto add = [&](std::span<const CLexeme* const> lexemes, const CGrammarValueSet* form) {
			for (const CLexeme* lexeme : lexemes) {
				for (const CSyntParadigm* paradigm : dictionary.SyntParadigms()) {
					for (const std::int32_t meaning : lexeme->GetLexicalVariants()) {
						CReading reading = {dictionary.GetClass(meaning), paradigm, {}};
						if (GetLexemeGrammarValueForParadigm(form, *lexeme, *paradigm, reading.Value) &&
						    paradigm->MatchesSyntForm(reading.Class->GetClassifyingGrammemes(), reading.Value))
							readings.push_back(reading);
					}
				}
			}
		};
		// Names such as #Sentence or #Quotation are looked up in the dictionary directly, not read
		// by the lexical models.
		if (word.starts_with(u'#')) {
			CArray<const CLexeme*> lexemes;
			dictionary.FindLexemesByText(word, lexemes);
			add(lexemes, nullptr);
			return readings;
		}
		CWordModel words(tools.Context(), true, 0, 0);
		CNumberModel numbers(tools.Context());
		CEmergencyModel unknownWords(tools.Context(), words, nullptr);
		CLexicalText text(tools, word);
		for (const CLexicalSegment* segment :
		     text.Read({&words, &numbers, &unknownWords}).Structure.GetOutgoing(text.Begin)) {
			// A segment must cover the word from its beginning to its end. One for the 9 alone
			// would not do for "9:30".
			if (segment->End != text.Structure.GetEnd())
				continue;
			// Without value sets the loop below does nothing, so the lexemes are added once here,
			// with no form to restrict them.
			if (segment->GrammarValueSets.empty())
				add(segment->Lexemes, nullptr);
			for (const CGrammarValueSet& form : segment->GrammarValueSets)
				add(segment->Lexemes, &form);
		}
		// Fails the test by itself. Otherwise a starred tree could pass merely because one of its
		// words was not read.
		EXPECT_FALSE(readings.empty()) << Utf8Str(word);
		return readings;
	}

	// Tries each form of the first level and goes on with the remaining levels, so the phrases
	// collect every combination that works. A level where no form fits ends that branch. At the
	// end all children must have been placed: with a Subject in its slot and an Object left over,
	// the count is 1 of 2 and the reading is dropped.
	void chooseForms(const CReading& word, std::span<const CSyntParadigmLevel* const> levels, const TChildren& children,
	                 std::size_t placedCount, TReadings& phrases) const
	{
		if (levels.empty()) {
			if (placedCount == children.size())
				phrases.push_back(word);
			return;
		}
		for (const CSyntForm* form : *levels.front()) {
			// Value and count are copied for each form, as a form that fails may already have
			// changed them.
			CReading narrowed = word;
			std::size_t count = placedCount;
			if (CGrammarValueExpression::Filter(form->GetRequiredExpression(), narrowed.Value) &&
			    fillForm(narrowed, *form, children, count))
				chooseForms(narrowed, levels.subspan(1), children, count, phrases);
		}
	}

	// Places the children that belong to the slots of one form, narrowing the word's value and
	// raising the count. On failure both may be half changed, so the caller must discard them.
	bool fillForm(CReading& word, const CSyntForm& form, const TChildren& children, std::size_t& placedCount) const
	{
		// The subject of an infinitive is no word of the text.
		if (form.GetGrammeme() == dictionary.FindGrammemeByName(u"Dependent"))
			return true;
		const std::size_t before = placedCount;
		for (const CSurfaceSlotInstance* instance : form.GetSurfaceSlots()) {
			const auto [first, last] = children.equal_range(GetDebugInfoOf(&instance->GetSlot()).Name());
			// A slot without children is allowed if it has a class; then the loop over children
			// has nothing to do. Without a class the slot must be filled.
			if (first == last && instance->GetSlot().GetClass() == nullptr)
				return false;
			// Two Subject children, as in "sleep(Subject boy(Conjunction both), Subject
			// girl(Conjunction and))", give a distance of 2, so each of them must be able to be
			// #Coordinated; a lone child must be #Uncoordinated.
			const TGrammeme coordination =
				dictionary.FindGrammemeByName(std::distance(first, last) > 1 ? u"#Coordinated" : u"#Uncoordinated");
			const TGrammeme unshared = dictionary.FindGrammemeByName(u"#Unshared"); // no conjunct of its parent has it
			for (auto child = first; child != last; ++child, ++placedCount) {
				CGrammarValueSet agreeing;
				// Each reading of the child starts from the same value of the parent, and the
				// results are united, since any one of them may turn out right. The next child
				// starts from that union, so all children must agree with the parent together.
				for (CReading filler : child->second) {
					CGrammarValueSet value = word.Value;
					if (filler.Value.SelectGrammeme(coordination) && filler.Value.SelectGrammeme(unshared) &&
					    fitsMeaning(word, form, *instance, *filler.Class) &&
					    instance->RestrictFillerAndParentGrammarValues(filler.Value, value))
						agreeing.Unite(value);
				}
				if (agreeing.IsNull())
					return false;
				word.Value = agreeing;
			}
		}
		// A form with slots has to place at least one child. If all its slots stay empty, the form
		// is refused, and the level needs another one, such as a form without slots.
		return form.GetSurfaceSlots().IsEmpty() || placedCount > before;
	}

	// A class required by the slot settles the matter by exact number. Otherwise some role of the
	// word must accept the filler and also be expressed here, either directly by the slot or by a
	// diathesis of the form.
	static bool fitsMeaning(const CReading& word, const CSyntForm& form, const CSurfaceSlotInstance& instance,
	                        const CSemanticClass& filler)
	{
		if (instance.GetRequiredClass() != UndefinedClass)
			return filler.GetNumber() == instance.GetRequiredClass();
		return std::ranges::any_of(word.Class->GetSemanticSlots(), [&](const CSemanticSlot* role) {
			const auto expresses = [&](const CDiathesisRelation& diathesis) {
				// The condition is tested on the value as narrowed so far, so children placed
				// earlier have a say in it.
				return diathesis.GetSemanticSlot() == role->GetNumber() &&
				       CGrammarValueExpression::IsSatisfied(diathesis.GetParentExpression(), word.Value);
			};
			return role->AcceptsFiller(filler) &&
			       (instance.GetSlot().GetDirectSemanticSlots().Contains(role->GetNumber()) ||
			        std::ranges::any_of(form.GetDiatheses(), expresses));
		});
	}
};

// A star marks what is wrong.
void expectPhrases(std::uint16_t language, std::initializer_list<std::u16string_view> trees)
{
	CPhraseJudge judge(language);
	for (const std::u16string_view tree : trees) {
		// The star is cut off before judging: "*sleep(Subject cat)" is read as "sleep(Subject
		// cat)" and must be refused.
		const bool isRight = !tree.starts_with(u'*');
		EXPECT_EQ(judge.Accepts(tree.substr(isRight ? 0 : 1)), isRight) << Utf8Str(tree);
	}
}

// Many wrong trees differ from a right one in a single word, as "*sleeps(Subject cats)" does from
// "sleep(Subject cats)", so that a refusal can be put down to that word. When adding a starred
// tree, keep a right neighbour for it.
TEST(SamplePhrases, English)
{
	expectPhrases(English,
	              {u"#Sentence(Clause sleeps(Subject cat(Determiner the)))",
	               u"sleep(Subject cats)",
	               u"*sleeps(Subject cats)",
	               u"*sleep(Subject cat)",
	               u"sleep(Subject I)",
	               u"*sleeps(Subject you)",
	               u"*sleep(Subject me)",
	               u"*sleeps(Subject his)",
	               u"*cats(Determiner a)",
	               u"see(Subject dogs(Attribute old), Object cats(Pointer these, Attribute small))",
	               u"*sees(Subject dog, Object she)",
	               u"*sleeps(Subject dog, Object cat)",
	               u"reads(Subject girl, Object book, Inside garden(Preposition in, Determiner the))",
	               u"*reads(Subject girl, Inside garden)",
	               u"gives(Subject boy, IndirectObject girl, Object flower)",
	               u"gave(Subject we, Object it, IndirectObject them(Preposition to))",
	               u"lies(Subject book(Possessor teacher's(Determiner the)), Surface table(Preposition on))",
	               u"lie(Subject books(Possessor my, Quantity five))",
	               u"*book(Quantity five)",
	               u"books(Quantity 5)",
	               u"came(Subject Brown(Title Dr.), Time 9:30(Preposition at))",
	               u"#Sentence(Clause short(Subject it, Auxiliary was))",
	               u"*short(Subject it, Auxiliary were)",
	               u"*short(Subject it)",
	               u"is(Subject he, Predicative teacher)",
	               u"saw(Subject man, Object saw(Determiner the))",
	               u"lay(Subject boat, Nearness bank(Preposition at, Owner river(Preposition of)))",
	               u"took(Subject teacher, Object money, Origin bank(Preposition from))",
	               u"sleep(Subject boy(Conjunction both), Subject girl(Conjunction and))",
	               u"wants(Subject boy, Infinitive read(InfinitiveMarker to, Object book))",
	               u"asks(Subject teacher, Object girl, Infinitive write(InfinitiveMarker to, Object answer))",
	               u"old(Subject book(RelativeClause reads(Object that, Subject girl)), Auxiliary is)",
	               u"read(Object book(QuestionWord which), Auxiliary does, Subject girl)",
	               u"*read(Auxiliary do, Subject girl)",
	               u"sleep(Inside where, Auxiliary will, Subject you)",
	               u"sees(Subject who, Object what)",
	               u"written(Subject letter, Auxiliary was, Performer teacher(Preposition by))",
	               u"*written(Subject letter)",
	               u"*seen(Subject letter, Auxiliary was, Object book)",
	               u"takes(Subject teacher, Object part, Inside meeting(Preposition in))",
	               u"said(Speech #Quotation(Clause sleeps(Subject dog)), Subject girl)",
	               u"sleeps(Subject glorp(Determiner the), Inside garden(Preposition in))",
	               u"#Sentence(Heading animals(Item cats(ItemMark #Enumeration), Item dogs(ItemMark #Enumeration)))"});
}

// Some forms are right only through a child: "лежат(Subject книг(Quantity пять))" is accepted,
// while the same tree without the quantity is refused.
TEST(SamplePhrases, Russian)
{
	expectPhrases(
		Russian,
		{u"#Sentence(Clause спит(Subject кошка))",
	     u"спят(Subject кошки)",
	     u"*спит(Subject кошки)",
	     u"спала(Subject кошка)",
	     u"*спал(Subject кошка)",
	     u"спала(Subject я)",
	     u"*спит(Subject я)",
	     u"*спали(Subject ты)",
	     u"видят(Subject собаки(Attribute старые), Object кошек(Attribute маленьких))",
	     u"*видит(Subject собака, Object кошка)",
	     u"*кошек(Attribute маленькие)",
	     u"читает(Subject девочка, Object книгу(Possessor их), Inside саду(Preposition в))",
	     u"*читает(Subject девочка, Inside сад(Preposition в))",
	     u"даёт(Subject мальчик, IndirectObject девочке, Object цветок)",
	     u"лежит(Subject книга(Owner учителя), Surface столе(Preposition на))",
	     u"лежат(Subject книг(Quantity пять))",
	     u"лежало(Subject книги(Quantity две, Attribute старые))",
	     u"*лежала(Subject книги(Quantity две))",
	     u"*лежат(Subject книг)",
	     u"*книги(Quantity пять)",
	     u"*книги(Quantity два)",
	     u"вижу(Subject я, Object кошек(Quantity двух))",
	     u"дал(Subject он, Object книгу(Quantity одну), IndirectObject девочкам(Quantity десяти))",
	     u"лежат(Subject книг(Quantity 5))",
	     u"пришёл(Subject Браун(Title доктор), Time 9:30(Preposition в))",
	     u"#Sentence(Clause коротким(Subject оно, Auxiliary было))",
	     u"*коротким(Subject оно)",
	     u"*коротким(Subject оно, Auxiliary был)",
	     u"был(Subject он, Predicative учителем)",
	     u"лежала(Subject лодка, Nearness берега(Preposition у, Owner реки))",
	     u"взял(Subject учитель, Object деньги, Origin банка(Preposition из))",
	     u"спали(Subject мальчик(Conjunction и), Subject девочка(Conjunction и))",
	     u"хочет(Subject мальчик, Infinitive прочитать(Object книгу))",
	     u"просит(Subject учитель, Object девочку, Infinitive написать(Object ответ))",
	     u"старая(Subject книга(RelativeClause читает(Object которую, Subject девочка)))",
	     u"кошка(RelativeClause спит(Subject которая))",
	     u"*старые(Subject книга)",
	     u"читает(Object книгу(QuestionWord какую), Subject девочка)",
	     u"читать(Inside где, Subject мы, Auxiliary будем)",
	     u"*читать(Subject мы, Auxiliary будут)",
	     u"написано(Subject письмо, Auxiliary было, Performer учителем)",
	     u"написано(Subject письмо)",
	     u"*написана(Subject письмо)",
	     u"принимает(Subject учитель, Object участие, Inside собрании(Preposition в))",
	     u"сказала(Speech #Quotation(Clause спит(Subject собака)), Subject девочка)",
	     u"спит(Subject Глорп, Inside саду(Preposition в))",
	     u"#Sentence(Heading животные(Item кошки(ItemMark #Enumeration), Item собаки(ItemMark #Enumeration)))"});
}

} // namespace
