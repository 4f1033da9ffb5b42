#include "dictionary/forms/Punctuator.h"
#include "languages/AdverbialClauses.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Книга на столе», «где книга?», «мужчина — учитель»: the present needs no verb.

// «Она родом из Италии», «она замужем»: the word beside the verb tells it all.
static void describeWordsInPlaceOfVerb(CLanguage& russian)
{
	const auto isPhrase = [](const CLanguage::CClass* meaning) { return meaning->Name.starts_with(u"быть "); };
	for (const CLexemeDescription& verb : russian.Lexemes.All()) {
		if (verb.Lemma != u"быть" || !std::ranges::any_of(verb.LexicalVariants, isPhrase))
			continue;
		const CEllipsisItemDescription anything = {.IsObligatory = false, .IsRepeatable = true};
		russian.EllipsisTemplates.Add(
			{.Name = u"Being what a word beside it tells",
		     .Items = {{.Lexeme = &verb,
		                .Condition = u"Verb, Finite, Present, Predicate, NoAuxiliary, PhrasalVerb, #Synthesis",
		                .Members = {anything, {.SurfaceSlots = {u"Companion"}, .CanBeLeft = false}, anything},
		                .Centre = 1,
		                .Punctuators = GetPunctuatorSet(russian.Punctuator(u"Space"))}}});
	}
}

namespace {

using CItem = CEllipsisItemDescription;

// Clauses that leave the verb out: each template tells what stands before it and what behind it.
class COmittedCopula {
public:
	explicit COmittedCopula(CLanguage& russian);

	void DescribeBeingSomewhere() const;
	void DescribeTimes() const;
	void DescribeAges() const;
	void DescribeOrigins() const;
	void DescribeEvents() const;
	void DescribeHaving() const;
	void DescribeIdentity() const;

private:
	CLanguage& russian;
	std::vector<std::u16string> others; // the slots that a translation may have around it all
	const CItem subject = {.SurfaceSlots = {u"Subject"}}, holder = {.SurfaceSlots = {u"Holder"}};
	const CItem howMany = {.SurfaceSlots = {u"Fronted"}, .CanBeRight = false};

	void describe(std::u16string name, const std::u16string& government, const CItem& before, const CItem& behind,
	              const std::optional<CItem>& besides = {}, const std::optional<CItem>& last = {}) const
	{
		add(std::move(name), government, before, behind, u"Space", true, besides, last);
	}
	void describeWithDash(std::u16string name, const std::u16string& government, const CItem& before,
	                      const CItem& behind) const
	{
		add(std::move(name), government, before, behind, u"Dash", true);
	}
	// A translation says it otherwise.
	void onlyRead(std::u16string name, const std::u16string& government, const CItem& before, const CItem& behind,
	              const std::optional<CItem>& besides = {}) const
	{
		add(std::move(name), government, before, behind, u"Space", false, besides);
	}
	void add(std::u16string name, const std::u16string& government, CItem before, CItem behind,
	         std::u16string_view inPlaceOfVerb, bool isPlainest, const std::optional<CItem>& besides = {},
	         const std::optional<CItem>& last = {}) const;
};

// «Начальник сегодня в хорошем настроении, потому что …»
COmittedCopula::COmittedCopula(CLanguage& russian) : russian(russian), others(GetCircumstanceSlots())
{
	others.insert(others.end(), {u"Comment", u"InPerson", u"Standard", u"Remark", u"Experiencer"});
	std::ranges::copy(GetAdverbialClauses(), std::back_inserter(others));
}

void COmittedCopula::add(std::u16string name, const std::u16string& government, CItem before, CItem behind,
                         std::u16string_view inPlaceOfVerb, bool isPlainest, const std::optional<CItem>& besides,
                         const std::optional<CItem>& last) const
{
	before.CanBeRight = behind.CanBeLeft = false;
	const auto optional = [](std::vector<std::u16string> slots) {
		return CItem{.SurfaceSlots = std::move(slots), .CanBeRight = false, .IsObligatory = false};
	};
	CItem moreBefore = optional(GetCircumstanceSlots());
	moreBefore.IsRepeatable = true;
	CItem moreBehind = moreBefore;
	std::swap(moreBehind.CanBeLeft, moreBehind.CanBeRight);
	const CItem because = {.SurfaceSlots = {u"Reason", u"Concession", u"Condition", u"OnEvent", u"ToSuchExtent"},
	                       .CanBeLeft = false,
	                       .IsObligatory = false};
	// «Наверное, мальчик сейчас в саду», «он, наверное, ещё ребёнок».
	std::vector<CItem> members = {optional({u"Conjunction", u"Subordinator"}),
	                              optional({u"Comment"}),
	                              moreBefore,
	                              before,
	                              optional({u"Comment"}),
	                              moreBefore,
	                              behind,
	                              moreBehind,
	                              because};
	if (besides)
		members[1] = *besides;
	int centre = static_cast<int>(members.size()) - 3;
	if (government.ends_with(u"#Synthesis")) {
		const CItem anything = {.SurfaceSlots = others, .IsObligatory = false, .IsRepeatable = true};
		members = {optional({u"Conjunction", u"Subordinator"}),
		           anything,
		           before,
		           anything,
		           besides.value_or(anything),
		           anything,
		           behind,
		           last.value_or(anything)};
		centre = 5;
	}
	russian.EllipsisTemplates.Add(
		{.Name = std::move(name),
	     .Items = {{.Lexeme = &russian.Word(u"быть"),
	                .Condition = u"Verb, Finite, Present, Predicate, NoAuxiliary, " + government,
	                .Members = members,
	                .Centre = centre,
	                .Punctuators = GetPunctuatorSet(russian.Punctuator(inPlaceOfVerb))}},
	     // A verb that is there, or was there before, is likelier.
	     .Quality = CQuality::FromReal(government == u"Copular" ? -1 : -0.35),
	     .ShouldUseInSynthesis = isPlainest});
}

// «Книга на столе», «где книга?», «во дворе собака».
void COmittedCopula::DescribeBeingSomewhere() const
{
	const std::vector<std::u16string> places = GetPlaces();
	std::vector<std::u16string> placesOrQuestion = places;
	placesOrQuestion.push_back(u"Fronted");
	describe(u"Being somewhere", u"Existential", subject, {.SurfaceSlots = places});
	describe(u"Being somewhere for some time", u"Existential, #Synthesis", subject, {.SurfaceSlots = others});
	// Two templates that each know their subject cost prose far less than one that leaves it open.
	onlyRead(u"Something being there", u"Existential",
	         {.Condition = u"~NoPreposition, ~Listed", .SurfaceSlots = placesOrQuestion}, subject);
	const std::u16string told = u"Existential, Statement, #Synthesis"; // but «во дворе есть собака?»
	describe(u"Somebody being there", told, {.SurfaceSlots = places},
	         {.Condition = u"Animate", .SurfaceSlots = {u"Subject"}}); // «во дворе собака»
	describe(u"Several being there", told, {.SurfaceSlots = places},
	         {.Condition = u"Governed", .SurfaceSlots = {u"Subject"}}); // «в комнате много стульев»
	// «На столе ручка».
	describe(u"Something being on top", told, {.SurfaceSlots = {u"Surface", u"Over", u"Beneath", u"Between"}}, subject);
	describe(u"Where something is", u"Existential, #Synthesis", {.SurfaceSlots = {u"Fronted"}}, subject);
	describe(u"Who somebody is", u"Copular, #Synthesis", {.SurfaceSlots = {u"Fronted"}}, subject); // «знаю, кто она»
	describe(u"Being alone", u"Existential", subject, {.SurfaceSlots = {u"InPerson"}});
}

// «Сегодня понедельник», «сколько времени сейчас?»
void COmittedCopula::DescribeTimes() const
{
	describe(u"A day being then", u"Existential",
	         {.Condition = u"Adverb", .SurfaceSlots = {u"Time"}}, // «сегодня понедельник»
	         {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}});
	onlyRead(u"How far it is", u"Existential", // «до вокзала двадцать минут пешком»
	         {.SurfaceSlots = {u"Earlier"}}, {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}});
	describe(u"An hour being then already", u"Existential", // «уже десять часов»
	         {.Classes = {&russian.Meaning(u"Already")}, .SurfaceSlots = {u"Manner"}},
	         {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}});
	describe(u"How late it is", u"Existential, #Synthesis", // «знаешь, сколько времени сейчас?»
	         {.Condition = u"AsksNumber", .SurfaceSlots = {u"Subject"}},
	         {.Condition = u"Adverb", .SurfaceSlots = {u"Time"}});
}

// «Мне десять лет», «сколько ей лет?»
void COmittedCopula::DescribeAges() const
{
	describe(u"Being some years old", u"Pleasing", {.SurfaceSlots = {u"Experiencer"}}, // «мне десять лет»
	         {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}});
	onlyRead(u"Being so old", u"Befalling", // «мне тридцать»
	         {.Condition = u"Animate | Pronoun", .SurfaceSlots = {u"Experiencer"}}, {.SurfaceSlots = {u"Age"}});
	describe(u"Being how many years old", u"Pleasing", // «сколько лет твоему брату?»
	         {.Condition = u"Temporal, AsksNumber", .SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"Experiencer"}});
	onlyRead(u"How many years old somebody is", u"Lacking", {.SurfaceSlots = {u"Experiencer"}}, // «сколько ей лет?»
	         {.Condition = u"Genitive, Temporal", .SurfaceSlots = {u"Absentee"}}, howMany);
	describe(u"How old somebody is", u"Lacking, #Synthesis", {.SurfaceSlots = {u"Fronted"}},
	         {.Condition = u"Genitive, Temporal", .SurfaceSlots = {u"Absentee"}});
}

// «Я из Москвы», «это для тебя», «что с тобой?»
void COmittedCopula::DescribeOrigins() const
{
	// «Это письмо от учителя»: whoever reads that takes it for a heading. But «я из Москвы», «это для тебя».
	describe(u"Coming from somebody", u"Existential, #Synthesis", subject, {.SurfaceSlots = {u"Origin"}});
	const CItem somebody = {.Condition = u"Pronoun, Personal | (Demonstrative, Singular, Neuter)",
	                        .SurfaceSlots = {u"Subject"}};
	describe(u"Being from somewhere", u"Existential", somebody,
	         {.SurfaceSlots = {u"Origin", u"Purpose", u"Lack", u"Company", u"Against", u"BecauseOf", u"Likeness"}});
	onlyRead(u"Something being with somebody", u"Existential, Question", // «что с тобой?»
	         {.Classes = {&russian.Meaning(u"What")}, .SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"Company"}});
	onlyRead(u"What somebody is to pay", u"Existential", // «с вас триста рублей»
	         {.Classes = {&russian.Meaning(u"Listener"), &russian.Meaning(u"Speaker")}, .SurfaceSlots = {u"Origin"}},
	         {.Classes = {&russian.Meaning(u"Currency")}, .SurfaceSlots = {u"Subject"}});
}

// «Урок в среду», «в среду урок».
void COmittedCopula::DescribeEvents() const
{
	const CItem event = {.Classes = {&russian.Meaning(u"Event"), &russian.Meaning(u"Meal"),
	                                 &russian.Meaning(u"Vehicle")}, // «поезд через час»
	                     .SurfaceSlots = {u"Subject"}};
	describe(u"An event being then", u"Existential", event, {.SurfaceSlots = {u"Time"}}); // «урок в среду»
	describe(u"Some event being then", u"Existential", {.SurfaceSlots = {u"Time"}}, event);
}

// «У меня твоя книга», «у неё длинные волосы», «сколько у тебя братьев?»
void COmittedCopula::DescribeHaving() const
{
	onlyRead(u"Having something", u"Owning", {.Condition = u"At", .SurfaceSlots = {u"Holder", u"Fronted"}}, subject);
	onlyRead(u"Having how many things", u"Lacking", holder, // «сколько у тебя братьев?»
	         {.Condition = u"Genitive", .SurfaceSlots = {u"Absentee"}}, howMany);
	onlyRead(u"How many there are", u"Missing", {.SurfaceSlots = GetPlaces()}, // «сколько здесь людей?»
	         {.Condition = u"Genitive", .SurfaceSlots = {u"Absentee"}}, howMany);
	describe(u"Having many things", u"Owning, #Synthesis", holder, // «у девочки много книг»
	         {.Condition = u"Governed", .SurfaceSlots = {u"Subject"}});
	describe(u"Asking how many somebody has", u"Owning, #Synthesis", // «сколько у неё сестёр?»
	         {.Condition = u"Governed | WithQuestionWord", .SurfaceSlots = {u"Subject"}}, holder);
	describe(u"Having a known thing", u"Owning, #Synthesis",
	         {.SurfaceSlots = {u"Holder", u"Fronted"}}, // «у кого мои ключи?»
	         {.Condition = u"WithPossessor | WithPointer", .SurfaceSlots = {u"Subject"}});
	describe(u"Having a known thing for so long", u"Owning, #Synthesis", holder, // «как долго у тебя эта машина?»
	         {.Condition = u"WithPossessor | WithPointer", .SurfaceSlots = {u"Subject"}},
	         CItem{.SurfaceSlots = {u"Fronted"}, .CanBeRight = false});
	describe(u"Having an illness", u"Owning, #Synthesis", holder, // «у неё простуда»
	         {.Classes = {&russian.Meaning(u"Illness"), &russian.Meaning(u"Symptom"), &russian.Meaning(u"Temperature")},
	          .SurfaceSlots = {u"Subject"}});
	describe(u"Having something of a kind", u"Owning, #Synthesis", holder, // «у неё длинные волосы»
	         {.Condition = u"Inanimate, WithAttribute", .SurfaceSlots = {u"Subject"}});
	describe(u"Having something then", u"Owning, #Synthesis", holder, subject, // «у меня завтра экзамен»
	         CItem{.Condition = u"Adverb", .SurfaceSlots = {u"Time"}, .CanBeRight = false});
	describe(u"Having something at some time", u"Owning, #Synthesis", holder, subject, // «у меня экзамен в пять»
	         {}, CItem{.SurfaceSlots = {u"Time"}, .CanBeLeft = false});
}

// «Я учитель», «мужчина — учитель», «эта книга моя».
void COmittedCopula::DescribeIdentity() const
{
	// «Девочка письма» says nothing of the girl, but «я учитель» and «мужчина не учитель» need no dash.
	russian.QualityParameters.emplace_back(u"ElliptedPunctuatorAbsencePenalty", CQuality::FromReal(-1000).Units());
	const CItem pronoun = {.Condition = u"(Pronoun, ~Demonstrative | (Singular, Neuter)) | OfGroup",
	                       .SurfaceSlots = {u"Subject"}};
	const CItem predicative = {.SurfaceSlots = {u"Predicative"}};
	describe(u"A pronoun being something", u"Copular", pronoun, predicative);
	describe(u"Being what is shown", u"Copular, #Synthesis", subject, // «чья книга это?», «какой учитель он?»
	         {.Condition = u"Pronoun, Demonstrative | Personal", .SurfaceSlots = {u"Predicative"}});
	describe(u"Being somebody's", u"Copular, #Synthesis", subject, // «эта книга моя»
	         {.Classes = {&russian.Meaning(u"OneOfKind")}, .SurfaceSlots = {u"Predicative"}});
	onlyRead(u"Belonging to somebody", u"Copular", {.Condition = u"WithPointer", .SurfaceSlots = {u"Subject"}},
	         {.Classes = {&russian.Meaning(u"OneOfKind")}, .Condition = u"Pronoun", .SurfaceSlots = {u"Predicative"}});
	describeWithDash(u"Being something", u"Copular", subject, predicative);
	// «Моя мама врач»: many write no dash.
	onlyRead(u"Being somebody", u"Copular",
	         {.Classes = {&russian.Meaning(u"Human")},
	          .Condition = u"WithPossessor | WithPointer | ProperNoun",
	          .SurfaceSlots = {u"Subject"}},
	         {.Classes = {&russian.Meaning(u"Human")}, .Condition = u"CommonNoun", .SurfaceSlots = {u"Predicative"}});
	describe(u"A pronoun being something for some time", u"Copular, #Synthesis", pronoun, predicative);
	describe(u"Being something by now", u"Copular, #Synthesis", subject, predicative, // «сосед ещё студент»
	         CItem{.Condition = u"Adverb", .SurfaceSlots = {u"Time", u"Manner"}, .CanBeRight = false});
	describeWithDash(u"Being something for some time", u"Copular, #Synthesis", subject, predicative);
	onlyRead(u"Not being something", u"Copular", subject, {.Condition = u"Negated", .SurfaceSlots = {u"Predicative"}});
}

} // namespace

void Russian::DescribeOmittedCopula(CLanguage& russian)
{
	const COmittedCopula copula(russian);
	copula.DescribeBeingSomewhere();
	copula.DescribeTimes();
	copula.DescribeAges();
	copula.DescribeOrigins();
	copula.DescribeEvents();
	copula.DescribeHaving();
	copula.DescribeIdentity();
	describeWordsInPlaceOfVerb(russian);
	// «Он является учителем», though hardly «он есть учитель».
	russian.LexicalClass(u"являться/Existence")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Government", {{.Grammeme = u"Copular", .Slots = {{u"Predicative"}}, .Condition = u"Active"}}));
	// «Есть суп?» asks whether there is some, hardly whether to eat it.
	russian.LexicalClass(u"есть/Eating")
		.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(
			u"Phrasal",
			{{.Grammeme = u"PlainVerb", .Condition = u"~Infinitive | Dependent | OfAnybody"},
	         {.Grammeme = u"PlainVerb", .Condition = u"Infinitive, Command | Predicate", .Quality = -4096}}));
}
