/*
 * When a sentence says what a woman is, these rules replace the general noun by the one for women.
 * The method gathers feminine nouns for people from the vocabulary, makes a rule for each that is
 * needed, and uses the same list twice: below verbs of being, becoming and working, and for a
 * woman with a name.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Она певица», «моя сестра стала учительницей»: many words for what somebody is have another one for women. Languages
// that have one for both leave it to the subject.
void Russian::AddWordingOfNounsForWomen(CLanguage& russian)
{
	const CWords womens = russian.Words({u"Noun", u"CommonNoun", u"Feminine", u"Animate"});
	const CLanguage::CClass& human = russian.Meaning(u"Human");
	const CCondition isWhat = CheckOr({CheckSlot(u"Identity"), CheckSlot(u"Object"), CheckSlot(u"Title")});
	std::vector<CRule> rules;
	const auto call = [&](std::u16string_view person, std::u16string_view woman) {
		rules.push_back(
			Production(CheckChild("what", {CheckSemanticClass(person), CheckSemanteme(u"Singular"), isWhat}),
		               ModifyVariable("what", SetSemanticClass(woman))));
	};
	call(u"Teacher", u"SchoolMistress");
	call(u"Actor", u"Actress");
	std::vector<const CLanguage::CClass*> words;
	std::set<const CLanguage::CClass*> areWomen; // «сестра» needs no other word
	for (const CLexemeDescription& lexeme : russian.Lexemes.All()) {
		if (!womens.Include(lexeme.Lemma))
			continue;
		for (const CLanguage::CClass* const word : lexeme.LexicalVariants) {
			// If the representative word of a meaning is itself feminine, the meaning needs no
			// rule. It may turn up after its other words, so the rules are made only when all
			// lexemes have been seen.
			if (word->IsRepresentative)
				areWomen.insert(word->Parent);
			else if (word->Parent->IsBelow(human))
				words.push_back(word);
		}
	}
	for (const CLanguage::CClass* const word : words) {
		if (!areWomen.contains(word->Parent))
			call(word->Parent->Name, word->Name);
	}
	const CCondition isWoman = CheckOr({CheckSemanteme(u"Female"), IsAny({u"Woman", u"Girl"})});
	// A word that doesn't show the sex itself may have a controller that does.
	const CCondition isHer = CheckOr({isWoman, CheckController(NoVariable, isWoman)});
	AddWordingRule(
		russian, u"What a woman is",
		Provided({IsAny({u"Existence", u"Becoming", u"WorkingAs"}), HasRole(u"Agent", isHer)}, FirstOf(rules)));
	AddWordingRule(russian, u"What a woman with a name is", // «моя подруга Анна»
	               Provided(CheckSemanticClass(u"NamedWoman"), FirstOf(rules)));
}
