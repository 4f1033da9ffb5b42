#include "languages/Syntax.h"
#include "languages/Vocabulary.h"

using namespace DictionaryWriter;

namespace {

using TForms = std::vector<CForm>;

CForm takes(std::u16string grammeme, std::vector<CSlotInstanceDescription> slots, std::u16string condition = u"Active")
{
	return {.Grammeme = std::move(grammeme), .Slots = std::move(slots), .Condition = std::move(condition)};
}

CForm rarely(CForm form, std::int32_t quality)
{
	form.Quality = quality;
	return form;
}

TForms operator+(TForms first, const TForms& second)
{
	std::ranges::copy(second, std::back_inserter(first));
	return first;
}

// "The boy gives the girl a flower", "reads to the girl", "says to the girl that the dog sleeps".
TForms toSomebody(const TForms& forms)
{
	TForms all = forms;
	for (CForm form : forms) {
		form.Slots.push_back({u"IndirectObject"});
		all.push_back(std::move(form));
	}
	return all;
}

// The forms of verbs with what stands beside them. What a language has otherwise is told by its clauses.
struct CVerbForms {
	const CForm Alone = takes(u"Intransitive", {});
	// "The dog sees the cat", "the dog sees", "the cat was seen".
	const CForm Transitive = takes(u"Transitive", {{u"Object"}});
	const TForms Something = {Transitive, rarely(Alone, -1024), takes(u"Passivized", {}, u"Passive")};

	// "The girl was given a flower".
	const CForm Endowed = takes(u"Endowed", {{u"Object"}}, u"Passive");

	// "The boy wants to read", "the teacher asks the girl to write", "the girl was asked to write".
	const CForm Intending = takes(u"Intending", {{u"Infinitive", u"AsFullInfinitive"}});
	const CForm Requesting = takes(u"Requesting", {{u"Object"}, {u"Infinitive", u"AsFullInfinitive"}});
	const CForm Requested = takes(u"Intending", {{u"Infinitive", u"AsFullInfinitive"}}, u"Passive");
	const CForm RequestingAnybody = // «просила купить хлеб»
		rarely(takes(u"Intending", {{u"Infinitive", u"AsFullInfinitive"}}, u"Active, #Analysis"), -1536);

	// "Says that the dog sleeps", "asks or says where the dog sleeps", "says the dog sleeps".
	const CForm Reporting = takes(u"Reporting", {{u"ContentClause", u"AfterThat"}});
	const CForm Wondering = takes(u"Reporting", {{u"ContentClause", u"AsIndirectQuestion"}});
	// «Сказала, что хочет спать», "reads if the dog sleeps": who tells something seldom tells what was asked.
	const CForm Answering = rarely(Wondering, -1536);
	const CForm NotAnswering = takes(u"Reporting", Wondering.Slots, u"Active, Negated | Question"); // "didn't say when"
	const CForm Quoting = takes(u"Otherwise", {{u"Speech"}});
	TForms That = {Reporting, Wondering};
	const bool CanWantSomebodyToAct;

	// "It is hard for him to read", "it is good that he reads", «важно, чтобы он читал».
	// Who finds it hard "for him" does not read for him.
	TForms ToDoIt = {takes(u"Judging", {{u"Deed"}}),
	                 rarely(takes(u"Judging", {Intending.Slots[0], {u"Experiencer"}}), 512)};
	// «Видел, как он ушёл»: Russian has clauses there.
	TForms HavingDone, SomebodyDoing, Guessing;

	TForms ThatItIs = {takes(u"Judging", Reporting.Slots)};
	TForms AsItIs = {{u"Ambient"}}; // "the house is cold", "it is cold here"
	TForms ThatItShall = {takes(u"Demanding", {{u"ContentClause", u"AfterSoThat"}})};

	TForms SomebodySomething = toSomebody(Something);

	explicit CVerbForms(const CClauses& clauses) : CanWantSomebodyToAct(clauses.CanWantSomebodyToAct)
	{
		if (clauses.CanBeGivenSomething)
			SomebodySomething.push_back(Endowed);
		if (!clauses.SaysIt) {
			AsItIs.insert(AsItIs.begin(), {u"Intransitive"});
			AsItIs.push_back( // «мне плохо»
				{.Grammeme = u"Ambient", .Slots = {{u"Experiencer"}}, .Condition = u"Predicate"});
		}
		ToDoIt = WithFrontedObject(ToDoIt, clauses.FrontedObject);
		if (clauses.CanWantSomebodyToAct) {
			ThatItShall = ThatItIs;
			HavingDone = {takes(u"Intending", {{u"Infinitive", u"AsDeedGoingOn"}}, u"Active, #Analysis")};
			Guessing = {
				takes(u"Guessing", {{u"ContentClause", u"Statement, Unsubordinated"}}, u"Active, Question, #Analysis")};
			SomebodyDoing = {takes(u"Witnessing", {{u"Object"}, {u"Infinitive", u"AsBareInfinitive | AsDeedGoingOn"}},
			                       u"Active, #Analysis")};
		}
		if (!clauses.OmittedSubordinator)
			return;
		That.push_back(rarely(takes(u"Reporting", {{u"ContentClause", clauses.OmittedSubordinator->Clause}},
		                            clauses.OmittedSubordinator->Condition),
		                      clauses.OmittedSubordinator->Quality));
		for (TForms* const that : {&ThatItIs, &ThatItShall})
			that->push_back(rarely(takes(u"Judging", That.back().Slots), -512));
	}
};

// What the grammar has more to say of than the vocabulary can.
void describeSpecialVerbs(CLanguage& language, const CClauses& clauses, const CVerbForms& forms)
{
	const auto govern = [&](CLanguage::TNames meanings, const TForms& taken) {
		const CParadigmLevel level = language.SyntParadigms.AddLevel(u"Government", taken);
		for (const std::u16string_view meaning : meanings)
			language.Meaning(meaning).PrivateParadigmLevels.push_back(level);
	};
	// What nobody knows may want anything of this. Whatever it may want costs every text.
	CForm unknownToSomebody = forms.Transitive;
	unknownToSomebody.Slots.push_back({u"IndirectObject", u"AsSureIndirectObject"});
	govern({u"UnknownProcess"}, TForms{forms.Transitive, unknownToSomebody, forms.Something[1], forms.Something[2],
	                                   forms.Reporting, rarely(forms.Intending, -1024)});

	// "The boy can read".
	const TForms able =
		WithFrontedObject({takes(u"Able", {{u"Infinitive", u"AsBareInfinitive"}})}, clauses.FrontedObject);
	govern({u"Duty"}, able);
	// "If you can", "did what he could": what it is has just been said.
	govern({u"Ability"}, able + TForms{rarely(takes(u"Capable", {}), -2048),
	                                   rarely(takes(u"Capable", {{u"Object", u"#Proform"}}), -1024)});
	// "The cat is in the garden", "the man is a teacher".
	const std::u16string plainCopula = clauses.PlainCopula.empty() ? u"Active" : u"Active, " + clauses.PlainCopula;
	const TForms being = {takes(u"Existential", {}), takes(u"Copular", {{u"Predicative"}}, plainCopula)};
	govern({u"Existence"}, being + clauses.Existence);
	govern({u"BeingHere"}, {takes(u"Presenting", {})}); // "here is your key"

	// "The boy wants to read", "wants the girl to read" or «хочет, чтобы девочка читала», «попросил, чтобы …».
	CForm wishing = takes(u"Wishing", {{u"ContentClause", u"AfterSoThat"}});
	TForms asking = {forms.Requesting, forms.Requested, forms.Transitive, forms.Something[2]};
	// What is left out may be any of these.
	TForms repeating = toSomebody(forms.Something) + TForms{forms.Intending} + being;
	if (clauses.CanWantSomebodyToAct) {
		wishing = rarely(takes(u"Wishing", forms.Requesting.Slots), -1024);
		repeating.insert(repeating.end(), {forms.Requesting, takes(u"Wishing", forms.Requesting.Slots)});
	} else {
		asking.insert(asking.end(), {wishing, takes(u"Wishing", {{u"Object"}, {u"ContentClause", u"AfterSoThat"}}),
		                             forms.RequestingAnybody});
	}
	govern({u"Repeating"}, repeating);
	govern({u"Wanting"}, WithFrontedObject({forms.Intending}, clauses.FrontedObject) +
	                         TForms{forms.Transitive, wishing, rarely(forms.Alone, -2048)}); // "if you want"
	govern({u"Asking"}, asking);

	// "The teacher asked: 'Where is the dog?'", "asked the girl: …", "asks the girl whether the dog sleeps".
	govern({u"Inquiring"},
	       TForms{forms.Quoting, takes(u"Otherwise", {{u"Object"}, {u"Speech"}}), forms.Wondering,
	              rarely(takes(u"Reporting", {{u"ContentClause", u"AsIndirectQuestion"}, {u"Object"}}), 512)} +
	           forms.Something);
	// "'The dog sleeps,' said the girl".
	TForms saying =
		toSomebody(TForms{forms.Quoting, forms.Reporting, forms.Answering, forms.NotAnswering} + forms.Something);
	govern({u"Saying"}, saying + TForms(forms.That.begin() + 2, forms.That.end()));
}

// "What are you looking for?": the preposition that stands alone is the one that this verb asks for.
std::u16string leftBehind(const std::u16string& complement)
{
	const std::size_t end = complement.find(u" | LeftBehind");
	return end == complement.npos ? u"" : u", NotStranded | Stranded" + complement.substr(0, end);
}

// What one of the words in the brackets of the vocabulary stands for. The object may have to satisfy a condition:
// "looks at the dog", «советует девочке читать».
TForms formsFor(std::u16string_view taken, const std::u16string& complement, const CVerbForms& forms,
                const TForms& impressions)
{
	const CSlotInstanceDescription object = {u"Complement", complement};
	if (taken == u"nothing")
		return {forms.Alone};
	if (taken == u"to do")
		return {forms.Intending};
	if (taken == u"to do for somebody") // «обещал мне прийти»
		return {toSomebody({forms.Intending}).back()};
	if (taken == u"doing") // "stopped reading"
		return {takes(u"Intending", {{u"Infinitive", u"AsDeedGoingOn"}})};
	if (taken == u"having done") // "remembers locking the door"
		return forms.HavingDone;
	if (taken == u"asking") // "what do you think he said?"
		return forms.Guessing;
	if (taken == u"somebody doing") // "saw him leave", "hears her singing"
		return forms.SomebodyDoing;
	if (taken == u"that")
		return forms.That;
	if (taken == u"only that") // nobody pretends "who sleeps"
		return {forms.Reporting};
	if (taken == u"somebody that") { // "promised (me) he would come"
		const TForms withoutSubordinator(forms.That.begin() + 2, forms.That.end());
		return toSomebody(TForms{forms.Reporting, forms.Answering, forms.NotAnswering} + withoutSubordinator);
	}
	if (taken == u"to be done") // «книга продаётся»
		return {takes(u"Pleasing", {})};
	if (taken == u"so") // "seems old"
		return TForms{rarely(takes(u"Appearing", {{u"Impression"}}), 256)} + impressions;
	if (taken == u"something so") // "makes her happy", "was painted blue"
		return {takes(u"Otherwise", {{u"Object"}, {u"Impression"}}),
		        takes(u"Appearing", {{u"Impression"}}, u"Passive")};
	if (taken == u"something something") // "calls the dog Rex"
		return {takes(u"Otherwise", {{u"Object"}, {u"Predicative"}}),
		        takes(u"Appearing", {{u"Predicative"}}, u"Passive")};
	if (taken == u"somebody of something") { // "accused him of theft", "was accused of theft"
		const CSlotInstanceDescription matter = {u"Matter", complement};
		return forms.Something + TForms{rarely(takes(u"Charging", {{u"Object"}, matter}), 1024),
		                                rarely(takes(u"Charging", {matter}, u"Passive"), 1024)};
	}
	if (taken == u"something" && !complement.empty()) {
		CForm form = takes(u"Transitive", {object}, u"Active" + leftBehind(complement));
		form.Quality = 256; // who "talks to him" doesn't just talk
		return {form};
	}
	if (taken == u"something")
		return forms.Something;
	if (taken == u"somebody something")
		return complement.empty() ? forms.SomebodySomething : toSomebody({takes(u"Transitive", {object})});
	Verify(taken == u"somebody to do", "a verb takes something unknown: " + Utf8Str(taken));
	if (complement.empty())
		return {forms.Requesting, forms.Requested};
	TForms advising = {takes(u"Advising", {object, forms.Requesting.Slots[1]})};
	if (!forms.CanWantSomebodyToAct) { // «сказал ему, чтобы он читал», «сказал, чтобы мы ждали»
		const CSlotInstanceDescription whatToDo = {u"ContentClause", u"AfterSoThat"};
		advising.insert(advising.end(), {takes(u"Wishing", {object, whatToDo}), takes(u"Wishing", {whatToDo}),
		                                 forms.RequestingAnybody});
	}
	return advising;
}

// "Full of water", "ready to go", "glad that he came", "sure where he is".
TForms formsOfQuality(std::u16string_view taken, const std::u16string& complement, const CVerbForms& forms)
{
	TForms taking;
	if (taken == u"nothing")
		return {{u"Intransitive"}};
	if (taken == u"now") // "he is ill"
		return {{u"Momentary"}};
	if (taken == u"it")
		return forms.AsItIs;
	if (taken == u"it to do")
		taking = forms.ToDoIt;
	else if (taken == u"it that")
		taking = forms.ThatItIs;
	else if (taken == u"it shall")
		taking = forms.ThatItShall;
	else if (taken == u"something" && complement.empty() && forms.CanWantSomebodyToAct)
		return {{u"Intransitive"}}; // nobody is "glad you", though «рад тебе»
	else if (taken == u"something")
		taking = {rarely(takes(u"Transitive", {{u"Complement", complement}}), 256)};
	else if (taken == u"to do")
		taking = {forms.Intending};
	else if (taken == u"that") {
		taking = forms.That;
	} else if (taken == u"only that") { // nobody is "happy whether he came"
		taking = forms.That;
		taking.erase(taking.begin() + 1);
	}
	Verify(!taking.empty(), "an adjective takes something unknown: " + Utf8Str(taken));
	for (CForm& form : taking)
		form.Condition = u"Predicate";
	return taking;
}

} // namespace

std::vector<CForm> WithFrontedObject(const std::vector<CForm>& forms, const std::u16string& slot)
{
	TForms all = forms;
	for (CForm form : forms) {
		if (slot.empty())
			break;
		form.Slots.push_back({slot});
		form.Condition += form.Condition.empty() ? u"#Analysis" : u", #Analysis";
		all.push_back(std::move(form));
	}
	return all;
}

void DescribeGovernment(CLanguage& language, const CClauses& clauses)
{
	const CVerbForms forms(clauses);
	describeSpecialVerbs(language, clauses, forms);
	std::map<std::tuple<bool, std::vector<std::u16string>, std::u16string>, CParadigmLevel> levels;
	for (const auto& [word, taken, complement] : language.Vocabulary->GetGovernments()) {
		const bool isQuality = word->IsBelow(language.Meaning(u"Quality"));
		const auto [level, isNew] = levels.try_emplace({isQuality, taken, complement});
		if (isNew) {
			TForms all;
			for (const std::u16string& one : taken)
				all = all + (isQuality ? formsOfQuality(one, complement, forms)
				                       : formsFor(one, complement, forms, clauses.Impressions));
			level->second = language.SyntParadigms.AddLevel(u"Government", all);
		}
		word->PrivateParadigmLevels.push_back(level->second);
	}
}
