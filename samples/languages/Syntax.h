#pragma once

#include "languages/Language.h"

// The syntax that all languages share, and what it needs to be told of each.
//
// Words with a meaning of their own are the heads. Articles, prepositions, auxiliaries and conjunctions are their
// children and give them a grammeme: "in the garden" is the noun "garden" in the form In. So a sentence has the same
// tree in every language, but for these children.
//
// The shared chapters speak in terms that a language defines as conditions beforehand:
//   AsSubject, AsObject, AsIndirectObject, AsPerformer, AsPredicative, AsInfinitive,
//   AsFullInfinitive, AsBareInfinitive, AsImpression, AsPurposeClause                  beside a verb
//   AsSureIndirectObject                                                               beside a verb that nobody knows
//   AsIndirectQuestion                                                                 beside a verb that asks
//   AsMovedIndirectObject, AsMovedCircumstance                                         at the opening of a clause
//   AsPossessor, AsOwner, AsHeading                                                    before a noun, behind it, alone
//   AsStandard, AsDifference                   beside an adjective: what it compares with, and by how much it differs
//   AsTime, and one for each relation that Prepositions.h tells of                     circumstances
// A condition with #Analysis holds only where a text is read, one with #Synthesis only where a translation is written.

using CForm = DictionaryWriter::CSyntFormDescription;
using TPunctuation = std::vector<DictionaryWriter::CSlotPunctuatorsDescription>;
using TOrderRules = std::vector<DictionaryWriter::COrderRuleDescription>;
using TAgreement = DictionaryWriter::CAgreementRules::TGroup;

// The form that a word has with a function word beside it.
struct CMarkedForm {
	std::u16string Grammeme;
	std::u16string Word;               // its lexical class; none if the verb shows it without one
	std::u16string Condition = {};     // on the head
	std::u16string WordCondition = {}; // on the function word
	std::int32_t Quality = 0;
};
std::vector<CForm> MarkedForms(CLanguage& language, std::u16string_view slot, const std::vector<CMarkedForm>& forms);

// A dependent between two punctuators, which go by their names.
DictionaryWriter::CSlotPunctuatorsDescription Between(const CLanguage& language, std::u16string_view left,
                                                      std::u16string_view right, std::int32_t quality = 0);
// The same, but a translation never writes them.
DictionaryWriter::CSlotPunctuatorsDescription OnlyRead(DictionaryWriter::CSlotPunctuatorsDescription punctuators);

// A slot whose filler may also stand in quotation marks or parentheses: "the (old) cat", "reads "the book"".
void AddSlotOfPhrase(CLanguage& language, DictionaryWriter::CSurfaceSlotDescription slot);

// Categories and terms of all languages. The language has told its categories Preposition and Quantity before.
void DescribeSyntacticTerms(CLanguage& language);

// "… and looked away": in a sentence that fell into pieces, the conjunction stays with what it opened, though nothing
// is joined.
void AddMeaningsOfPieces(CLanguage& language);
const std::vector<std::u16string>& GetConjunctionsOfPieces();
std::u16string FormOfPiece(const std::u16string& conjunction);

// What words of several kinds can have beside them.
struct CCommonLevels {
	DictionaryWriter::CParadigmLevel Conjunction;
	DictionaryWriter::CParadigmLevel Remark;
};
CCommonLevels DescribeCommonDependents(CLanguage& language, const std::vector<CMarkedForm>& conjunctions,
                                       const TPunctuation& behindOpeningCircumstances,
                                       const TPunctuation& aroundComments);
std::vector<std::u16string> GetCircumstanceSlots();
// A step of a path through the tree: to any of these slots, where its filler has this form.
std::u16string AnyOf(const std::vector<std::u16string>& slots, const std::u16string& form = {});
DictionaryWriter::CParadigmLevel AddCircumstances(CLanguage& language, std::int32_t quality,
                                                  const std::u16string& condition = {},
                                                  const std::vector<std::u16string>& others = {},
                                                  const std::u16string& manner = u"~OfExtentOfQualities, ~OfBounds");

// "Not" belongs to the word that it denies. Beside an auxiliary it has a slot of its own, for conjuncts share it
// together with that: "does not read and write".
struct CNegation {
	std::u16string_view Word;
	std::u16string Condition = {};
	std::u16string AuxiliaryCondition = {};
	std::u16string InAuxiliary = {}; // "don't"
};
DictionaryWriter::CParadigmLevel AddNegation(CLanguage& language, const CNegation& negation, std::int32_t quality = 0);

// "Who does he give it to?": what has left a place may leave its preposition there. A form of the verb tells that.
struct CStranding {
	std::u16string Form;
	std::u16string Slot;
};

struct CNounPhrases {
	std::vector<std::u16string> Categories; // in which nouns, pronouns and numerals are inflected
	CNegation Negation;
	std::vector<CMarkedForm> Prepositions;
	std::u16string WithoutPreposition = {}; // the forms that stand alone
	std::vector<CMarkedForm> Postpositions = {};
	std::vector<CMarkedForm> Articles = {};
	std::vector<CForm> Dates = {}; // forms of a number that has more than a preposition beside it
	std::vector<CForm> Counting;
	std::u16string_view AskedOfThis = {}; // «чья это книга?»: a particle behind the question word
	std::u16string RelativeOwner;         // the form of "whose"
	bool RelativeOwnerIsBehind = false;

	// How these agree with their noun.
	DictionaryWriter::CLabel Attribute = {};
	DictionaryWriter::CLabel QualityOfPronoun = {}; // "something strange"
	DictionaryWriter::CLabel Pointer;               // "this", "which"
	DictionaryWriter::CLabel Possessor = {};
	DictionaryWriter::CLabel Numeral;
	DictionaryWriter::CLabel Tens = {}; // of a numeral with the one behind it
	TPunctuation BehindTens = {};
	std::u16string_view BehindHundreds = {};  // "two hundred and five": a word that a translation can do without
	DictionaryWriter::CLabel Multiplier = {}; // of "thousand" with what stands before it
	DictionaryWriter::CLabel Whole;           // "all" with its pronoun: "we all"
	DictionaryWriter::CLabel Title = {};
	DictionaryWriter::CLabel Wording = {}; // of a name or a chain with hyphens
	DictionaryWriter::CLabel RelativePronoun = {};

	TPunctuation AroundRelativeClause;
	bool CanOmitRelativePronoun = false; // "the book I read"
	std::vector<CStranding> Stranding = {};
	std::u16string BeforeCore = {};   // a slot that only some nouns have: "March 5"
	std::u16string BehindCore = {};   // «минут сорок»
	std::u16string BehindNumber = {}; // and one of some numerals: «больше десяти»
	std::u16string Participle = {};   // its slot, if the language has one: "the boy sitting there"
	TPunctuation AroundModifier = {}; // "river-boat"; none where no noun tells the kind of the next one
};
// A noun asks for its number if the numeral does: "how many books".
TAgreement AgreementInEnquiry();
void DescribeNounPhrases(CLanguage& language, const CCommonLevels& common, const CNounPhrases& phrases);

// The words for degrees that an adjective has no form for, and what may stand around the thing it is compared with.
struct CDegrees {
	std::u16string More;
	std::u16string Most;
	std::u16string Very;
	std::u16string Measured = {};            // the forms that have a measure beside them: "ten years old"
	bool DifferenceMayFollow = false;        // «старше меня на год»
	DictionaryWriter::CLabel Agreement = {}; // of these words with the adjective
	TPunctuation AroundStandard = {};
	TPunctuation AroundModel = {};  // «такой же старый, как кошка»
	std::vector<CForm> OfQualities; // "as old as the cat", "as old as possible"
	std::vector<CForm> OfAdverbs;   // "as fast as the cat"
};
void DescribeStandards(CLanguage& language, const TPunctuation& around);
std::vector<DictionaryWriter::CParadigmLevel> DescribeDegrees(CLanguage& language, const CDegrees& degrees);

// What stands beside pronouns and numerals: "one of us", "we all".
DictionaryWriter::CParadigmLevel DescribeGroups(CLanguage& language);
DictionaryWriter::CParadigmLevel DescribeNumbers(CLanguage& language, const CNounPhrases& phrases);
DictionaryWriter::CParadigmLevel DescribeWholeGroups(CLanguage& language, DictionaryWriter::CLabel agreement);

// The head of a clause is a verb or an adjective.
struct CPredicates {
	std::vector<std::u16string> Categories;
	std::vector<CForm> Auxiliaries;
	CNegation Negation;
	std::u16string WithSubject;         // the forms that are said of a subject
	std::u16string Dependent;           // those that stand without one: infinitives and attributes
	std::u16string Command = {};        // "be careful"
	std::u16string Infinitive = {};     // "wants to be happy"
	std::vector<CForm> Impersonal = {}; // predicates that are said of something else
	TOrderRules Order;
	std::vector<DictionaryWriter::CParadigmLevel> Others = {};   // what else this language has beside them
	std::vector<DictionaryWriter::CParadigmLevel> Defaults = {}; // for which some meanings have levels of their own
};
// «Читаю книгу»: a pronoun may be left out, since the form of the verb shows it. The more of that form is told, the
// fewer sentences are read as if a subject might be missing.
struct CShownSubject {
	std::u16string Form;
	std::u16string_view Pronoun;
};
// "Says the dog sleeps", «думаю, он прав».
struct COmittedSubordinator {
	std::int32_t Quality = 0;
	std::u16string Condition = u"Active"; // on the head
	std::u16string Clause = u"Statement, Unsubordinated, #Analysis";
};
struct CClauses {
	CPredicates Verbs;
	CPredicates Adjectives;
	CDegrees Degrees;
	std::vector<CMarkedForm> Subordinators; // "that the dog sleeps", "whether the dog sleeps"
	std::optional<COmittedSubordinator> OmittedSubordinator = {};
	bool CanWantSomebodyToAct = false; // "wants the boy to sleep"
	bool CanBeGivenSomething = false;  // "the girl was given a flower"
	bool SaysIt = false;               // "it is cold here", which is «здесь холодно»
	TPunctuation AroundContentClause;
	TPunctuation AroundAdverbialClause; // where it stands behind its predicate
	TPunctuation BehindOpeningClause;
	TPunctuation BehindSpeech;        // outside of the quotation marks, in a translation
	DictionaryWriter::CLabel Subject; // how these agree with the head
	DictionaryWriter::CLabel Object = {};
	DictionaryWriter::CLabel Auxiliary;
	std::u16string Command;               // the forms that tell somebody what to do
	std::vector<CShownSubject> Listeners; // the pronouns that a command is understood to be said of
	std::vector<CShownSubject> ShownByVerb = {};
	bool SubjectGoesOn = false;                    // «девочка сказала, что хочет спать»
	std::u16string PlainCopula = {};               // not «есть», which tells that something is there
	std::vector<CForm> Existence = {};             // what verbs of this meaning also have beside them
	std::vector<CForm> Impressions = {};           // and those that tell how something seems
	std::vector<std::u16string> Participants = {}; // slots of this language alone that a question may ask for
	std::vector<CStranding> Stranding = {};
	std::u16string FrontedObject = {}; // its slot, if the language has one: «это трудно объяснить»
	std::u16string
		Experiencer; // «мне хочется спать», "hard for me to read": who will do it, though he isn't the subject
};
void DescribeClauses(CLanguage& language, const CCommonLevels& common, const CClauses& clauses);
// In person and number: a predicate with its subject, and one that has neither with its auxiliary.
TAgreement AgreementWithSubject();
TAgreement AgreementWithAuxiliary();
// A predicate takes over the tense of its auxiliary.
TAgreement AgreementInTense();

// "Did it himself", «живёт один».
DictionaryWriter::CParadigmLevel DescribeInPerson(CLanguage& language);

// What verbs take beside them, as their meanings ask for it.
void DescribeGovernment(CLanguage& language, const CClauses& clauses);
// The same with an object of the infinitive before all, which only a text has there: «это трудно объяснить».
std::vector<CForm> WithFrontedObject(const std::vector<CForm>& forms, const std::u16string& slot);

// Verbs that only mean something beside another word, as the vocabulary tells it.
void AddCompanionsOfVerbs(CLanguage& language, std::u16string_view countedAs = {}); // the words
void DescribePhrasalVerbs(CLanguage& language);

DictionaryWriter::CLabel AddAgreementWithEmptySubject(CLanguage& language);
// Rules for the slots Infinitive, ContentClause, ContactClause, RelativeClause and Subject.
DictionaryWriter::CLabel AddControlOfInfinitives(CLanguage& language, const CClauses& clauses);
DictionaryWriter::CLabel AddControlOfContentClauses(CLanguage& language);
DictionaryWriter::CLabel AddControlOfContactClauses(CLanguage& language, const std::vector<CStranding>& stranding);
DictionaryWriter::CLabel AddControlOfRelativePronouns(CLanguage& language, DictionaryWriter::CLabel agreement,
                                                      const std::u16string& clause);
DictionaryWriter::CLabel AddUnderstoodSubjects(CLanguage& language, const CClauses& clauses);
// What asks or relates opens its clause. Unless it is the subject it stands in the slot Fronted there, which has no
// meaning, and an empty word keeps its own place.
DictionaryWriter::CParadigmLevel AddFronting(CLanguage& language, const CClauses& clauses);

// What stands beside what is said: in a clause, with what may be around it, and in a sentence.
void DescribeComments(CLanguage& language, const TPunctuation& around);
DictionaryWriter::CParadigmLevel AddAsides(CLanguage& language);
// "And he sleeps": conjunctions that open a sentence, with what they mean there.
void AddOpenings(CLanguage& language,
                 std::initializer_list<std::pair<std::u16string_view, std::u16string_view>> conjunctions);

// What stands in sentences, quotations and parentheses, and the words that have no dependents. A translation may close
// a quoted statement with a sign that its quotation marks enclose.
void DescribeSentences(CLanguage& language, const TPunctuation& endOfQuotedStatement = {},
                       const TPunctuation& beforePieces = {});

// Which conjunctions a language has follows from its forms of the category Conjunction.
struct CCoordination {
	std::u16string_view InsidePair; // the punctuator between "both …" and "and …"
	std::u16string_view BeforeBut;
	std::u16string_view BetweenSentences = u"Space"; // before "and" if the clauses share nothing
	std::u16string Comparing;                        // the form of a clause that is set beside another one
	std::u16string Gapped = {};    // that of one that has left out its verb, and may leave out its subject too
	std::u16string Instead;        // that of what holds where something else is denied: "not the book but the letter"
	bool SaysSubjectAgain = false; // "it is late, it is time to go"
	std::u16string Offer = {};     // that of what is offered instead: «ты поел или сварить суп?»
	std::u16string DenyingPair = {}; // the form of the first in «ни мальчик, ни девочка», if there is such a pair
	std::int32_t RarePredicatesInSeries = 0; // what it costs to say "he came, saw" of one subject
	// Slots of this language alone whose filler may serve all conjuncts; those of the second kind are rather repeated.
	std::vector<std::u16string> Shared = {};
	std::vector<std::u16string> Repeated = {};
};
void DescribeCoordination(CLanguage& language, const CCoordination& coordination);

// A clause that is set beside another one may leave its verb out.
struct CGapping {
	std::u16string_view Conjunction; // its lemma
	CLanguage::TNames InPlaceOfVerb; // punctuators
	bool HasFreeOrder = false;       // «а письмо девочка», «а учителю письмо»
};
void DescribeEllipsis(CLanguage& language, const CGapping& gapping);
