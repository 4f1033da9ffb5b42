#include "dictionary/forms/Punctuator.h"
#include "languages/AdverbialClauses.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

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

// «Книга на столе», «где книга?», «мужчина — учитель»: the present needs no verb.
void Russian::DescribeOmittedCopula(CLanguage& russian)
{
	using CItem = CEllipsisItemDescription;
	// «Начальник сегодня в хорошем настроении, потому что …»: what a translation may have around it all.
	std::vector<std::u16string> others = GetCircumstanceSlots();
	others.insert(others.end(), {u"Comment", u"InPerson", u"Standard", u"Remark", u"Experiencer"});
	std::ranges::copy(GetAdverbialClauses(), std::back_inserter(others));
	const auto add = [&](std::u16string name, std::u16string government, CItem before, CItem behind,
	                     std::u16string_view inPlaceOfVerb, bool isPlainest, const std::optional<CItem>& besides = {},
	                     const std::optional<CItem>& last = {}) {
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
	};
	const std::vector<std::u16string> places = GetPlaces();
	std::vector<std::u16string> placesOrQuestion = places;
	placesOrQuestion.push_back(u"Fronted");
	add(u"Being somewhere", u"Existential", {.SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = places}, u"Space", true);
	add(u"Being somewhere for some time", u"Existential, #Synthesis", {.SurfaceSlots = {u"Subject"}},
	    {.SurfaceSlots = others}, u"Space", true);
	// Two templates that each know their subject cost prose far less than one that leaves it open.
	add(u"Something being there", u"Existential", {.SurfaceSlots = placesOrQuestion}, {.SurfaceSlots = {u"Subject"}},
	    u"Space", false);
	const std::u16string told = u"Existential, Statement, #Synthesis"; // but «во дворе есть собака?»
	add(u"Somebody being there", told, {.SurfaceSlots = places},
	    {.Condition = u"Animate", .SurfaceSlots = {u"Subject"}}, u"Space", true); // «во дворе собака»
	add(u"Several being there", told, {.SurfaceSlots = places},
	    {.Condition = u"Governed", .SurfaceSlots = {u"Subject"}}, u"Space", true); // «в комнате много стульев»
	add(u"Something being on top", told, {.SurfaceSlots = {u"Surface", u"Over", u"Beneath", u"Between"}},
	    {.SurfaceSlots = {u"Subject"}}, u"Space",
	    true); // «на столе ручка»
	add(u"Where something is", u"Existential, #Synthesis", {.SurfaceSlots = {u"Fronted"}},
	    {.SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Who somebody is", u"Copular, #Synthesis", {.SurfaceSlots = {u"Fronted"}}, // «знаю, кто она»
	    {.SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Being alone", u"Existential", {.SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"InPerson"}}, u"Space",
	    true);
	add(u"A day being then", u"Existential", {.Condition = u"Adverb", .SurfaceSlots = {u"Time"}}, // «завтра четверг»
	    {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"An hour being then already", u"Existential", // «уже десять часов»
	    {.Classes = {&russian.Meaning(u"Already")}, .SurfaceSlots = {u"Manner"}},
	    {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"How late it is", u"Existential, #Synthesis", // «знаешь, сколько времени сейчас?»
	    {.Condition = u"AsksNumber", .SurfaceSlots = {u"Subject"}}, {.Condition = u"Adverb", .SurfaceSlots = {u"Time"}},
	    u"Space", true);
	add(u"Being some years old", u"Pleasing", {.SurfaceSlots = {u"Experiencer"}}, // «мне десять лет»
	    {.Condition = u"Temporal", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Being how many years old", u"Pleasing", // «сколько лет твоему брату?»
	    {.Condition = u"Temporal, AsksNumber", .SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"Experiencer"}},
	    u"Space", true);
	add(u"How many years old somebody is", u"Lacking", {.SurfaceSlots = {u"Experiencer"}}, // «сколько ей лет?»
	    {.Condition = u"Genitive, Temporal", .SurfaceSlots = {u"Absentee"}}, u"Space", false,
	    CItem{.SurfaceSlots = {u"Fronted"}, .CanBeRight = false});
	add(u"How old somebody is", u"Lacking, #Synthesis", {.SurfaceSlots = {u"Fronted"}},
	    {.Condition = u"Genitive, Temporal", .SurfaceSlots = {u"Absentee"}}, u"Space", true);
	// «Это письмо от учителя»: whoever reads that takes it for a heading. But «я из Москвы», «это для тебя».
	add(u"Coming from somebody", u"Existential, #Synthesis", {.SurfaceSlots = {u"Subject"}},
	    {.SurfaceSlots = {u"Origin"}}, u"Space", true);
	const CItem somebody = {.Condition = u"Pronoun, Personal | (Demonstrative, Singular, Neuter)",
	                        .SurfaceSlots = {u"Subject"}};
	add(u"Being from somewhere", u"Existential", somebody,
	    {.SurfaceSlots = {u"Origin", u"Purpose", u"Lack", u"Company", u"Against", u"BecauseOf", u"Likeness"}}, u"Space",
	    true);
	add(u"Something being with somebody", u"Existential, Question", // «что с тобой?»
	    {.Classes = {&russian.Meaning(u"What")}, .SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"Company"}},
	    u"Space", false);
	add(u"What somebody is to pay", u"Existential", // «с вас триста рублей»
	    {.Classes = {&russian.Meaning(u"Listener"), &russian.Meaning(u"Speaker")}, .SurfaceSlots = {u"Origin"}},
	    {.Classes = {&russian.Meaning(u"Currency")}, .SurfaceSlots = {u"Subject"}}, u"Space", false);
	CItem event = {.Classes = {&russian.Meaning(u"Event")}, .SurfaceSlots = {u"Subject"}};
	add(u"An event being then", u"Existential", event, {.SurfaceSlots = {u"Time"}}, u"Space", true); // «урок в среду»
	add(u"Some event being then", u"Existential", {.SurfaceSlots = {u"Time"}}, event, u"Space", true);
	add(u"Having something", u"Owning", {.SurfaceSlots = {u"Holder", u"Fronted"}}, {.SurfaceSlots = {u"Subject"}},
	    u"Space", false);
	add(u"Having how many things", u"Lacking", {.SurfaceSlots = {u"Holder"}}, // «сколько у тебя братьев?»
	    {.Condition = u"Genitive", .SurfaceSlots = {u"Absentee"}}, u"Space", false,
	    CItem{.SurfaceSlots = {u"Fronted"}, .CanBeRight = false});
	add(u"How many there are", u"Missing", {.SurfaceSlots = places}, // «сколько здесь людей?»
	    {.Condition = u"Genitive", .SurfaceSlots = {u"Absentee"}}, u"Space", false,
	    CItem{.SurfaceSlots = {u"Fronted"}, .CanBeRight = false});
	add(u"Having many things", u"Owning, #Synthesis", {.SurfaceSlots = {u"Holder"}}, // «у девочки много книг»
	    {.Condition = u"Governed", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Asking how many somebody has", u"Owning, #Synthesis", // «сколько у неё сестёр?»
	    {.Condition = u"Governed | WithQuestionWord", .SurfaceSlots = {u"Subject"}}, {.SurfaceSlots = {u"Holder"}},
	    u"Space", true);
	add(u"Having a known thing", u"Owning, #Synthesis",
	    {.SurfaceSlots = {u"Holder", u"Fronted"}}, // «у кого мои ключи?»
	    {.Condition = u"WithPossessor | WithPointer", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Having an illness", u"Owning, #Synthesis", {.SurfaceSlots = {u"Holder"}}, // «у неё простуда»
	    {.Classes = {&russian.Meaning(u"Illness")}, .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Having something of a kind", u"Owning, #Synthesis", {.SurfaceSlots = {u"Holder"}}, // «у неё длинные волосы»
	    {.Condition = u"Inanimate, WithAttribute", .SurfaceSlots = {u"Subject"}}, u"Space", true);
	add(u"Having something then", u"Owning, #Synthesis", {.SurfaceSlots = {u"Holder"}}, // «у меня завтра экзамен»
	    {.SurfaceSlots = {u"Subject"}}, u"Space", true,
	    CItem{.Condition = u"Adverb", .SurfaceSlots = {u"Time"}, .CanBeRight = false});
	add(u"Having something at some time", u"Owning, #Synthesis",
	    {.SurfaceSlots = {u"Holder"}}, // «у меня экзамен в пять»
	    {.SurfaceSlots = {u"Subject"}}, u"Space", true, {}, CItem{.SurfaceSlots = {u"Time"}, .CanBeLeft = false});
	// «Девочка письма» says nothing of the girl, but «я учитель» and «мужчина не учитель» need no dash.
	russian.QualityParameters.emplace_back(u"ElliptedPunctuatorAbsencePenalty", CQuality::FromReal(-1000).Units());
	const CItem subject = {.SurfaceSlots = {u"Subject"}}, predicative = {.SurfaceSlots = {u"Predicative"}};
	add(u"A pronoun being something", u"Copular",
	    {.Condition = u"(Pronoun, ~Demonstrative | (Singular, Neuter)) | OfGroup", .SurfaceSlots = {u"Subject"}},
	    predicative, u"Space", true);
	add(u"Being what is shown", u"Copular, #Synthesis", subject, // «чья книга это?», «какой учитель он?»
	    {.Condition = u"Pronoun, Demonstrative | Personal", .SurfaceSlots = {u"Predicative"}}, u"Space", true);
	add(u"Being somebody's", u"Copular, #Synthesis", subject, // «эта книга моя»
	    {.Classes = {&russian.Meaning(u"OneOfKind")}, .SurfaceSlots = {u"Predicative"}}, u"Space", true);
	add(u"Belonging to somebody", u"Copular", {.Condition = u"WithPointer", .SurfaceSlots = {u"Subject"}},
	    {.Classes = {&russian.Meaning(u"OneOfKind")}, .Condition = u"Pronoun", .SurfaceSlots = {u"Predicative"}},
	    u"Space", false);
	add(u"Being something", u"Copular", subject, predicative, u"Dash", true);
	// «Моя мама врач»: many write no dash.
	add(u"Being somebody", u"Copular",
	    {.Classes = {&russian.Meaning(u"Human")},
	     .Condition = u"WithPossessor | WithPointer | ProperNoun",
	     .SurfaceSlots = {u"Subject"}},
	    {.Classes = {&russian.Meaning(u"Human")}, .Condition = u"CommonNoun", .SurfaceSlots = {u"Predicative"}},
	    u"Space", false);
	add(u"A pronoun being something for some time", u"Copular, #Synthesis",
	    {.Condition = u"(Pronoun, ~Demonstrative | (Singular, Neuter)) | OfGroup", .SurfaceSlots = {u"Subject"}},
	    predicative, u"Space", true);
	add(u"Being something by now", u"Copular, #Synthesis", subject, predicative, u"Space", true, // «сосед ещё студент»
	    CItem{.Condition = u"Adverb", .SurfaceSlots = {u"Time", u"Manner"}, .CanBeRight = false});
	add(u"Being something for some time", u"Copular, #Synthesis", subject, predicative, u"Dash", true);
	add(u"Not being something", u"Copular", subject, {.Condition = u"Negated", .SurfaceSlots = {u"Predicative"}},
	    u"Space", false);
	describeWordsInPlaceOfVerb(russian);
}
