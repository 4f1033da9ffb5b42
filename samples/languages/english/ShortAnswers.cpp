#include "languages/english/English.h"

// "Yes, I do", "no, he isn't", "he sleeps, doesn't he?": pronoun and auxiliary only repeat what was said. Other
// languages have one word there.
namespace {

struct CRepetition {
	std::vector<std::u16string_view> Pronouns, Auxiliaries;
};
const CRepetition repetitions[] = {
	{{u"I"}, {u"am", u"was", u"do", u"have"}},
	{{u"he", u"she", u"it"}, {u"is", u"was", u"does", u"has"}},
	{{u"we", u"you", u"they"}, {u"are", u"were", u"do", u"have"}},
	{{u"there"}, {u"is", u"are", u"was", u"were"}},
	{{u"I", u"he", u"she", u"it", u"we", u"you", u"they"},
     {u"did", u"had", u"can", u"could", u"will", u"would", u"should"}},
};

std::u16string denied(std::u16string_view auxiliary)
{
	return auxiliary == u"can" ? u"can't" : auxiliary == u"will" ? u"won't" : std::u16string(auxiliary) + u"n't";
}

} // namespace

void English::AddShortAnswers(CLanguage& english)
{
	const CWords words = english.Words({u"Interjection"}).Unusual();
	for (const auto& [pronouns, auxiliaries] : repetitions) {
		for (const std::u16string_view pronoun : pronouns) {
			for (const std::u16string_view auxiliary : auxiliaries) {
				const std::u16string who(pronoun), does(auxiliary);
				words.Rigid(denied(does) + u" " + who, {u"IsItNot"});
				words.Rigid(does + u" " + who, {u"IsItNot"}); // "he doesn't sleep, does he?"
				words.Rigid(u"yes, " + who + u" " + does, {u"Yes"});
				words.Rigid(u"no, " + who + u" " + (does == u"am" ? u"am not" : denied(does)), {u"SayingNo"});
			}
		}
	}
}
