/*
 * Fills the Russian dictionary with abbreviations and a few fixed phrases, each paired with the
 * name of its meaning. A group first states its grammatical features through Words, may narrow
 * them with UsedAs or Unusual, and then hands its list to RigidEach; two abbreviations of
 * inflected or longer words go through Another instead. What mainly parts the groups is the place
 * of the word: before a name, after a number, before a number, or free as an adverb. One spelling
 * may stand in several groups with different meanings, so the group an entry is put in matters as
 * much as the entry.
 */
#include "languages/russian/Russian.h"

// Only these words own a full stop. Those that spell another word («род.», «сот.») are better left out.
void Russian::DescribeAbbreviations(CLanguage& russian)
{
	// Gender and animacy are stated once for the whole list, so a title that needs others has to
	// go elsewhere. Spellings may share a meaning: «проф.» and «доц.» both give Professor, «зам.»
	// and «и. о.» both give Deputy.
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"})
		.UsedAs(u"BeforeName")
		.Unusual()
		.RigidEach({{u"мр.", u"Mister"},
	                {u"проф.", u"Professor"},
	                {u"доц.", u"Professor"},
	                {u"акад.", u"Academician"},
	                {u"тов.", u"Comrade"},
	                {u"св.", u"SaintlyPerson"},
	                {u"ген.", u"ArmyGeneral"},
	                {u"пред.", u"Chairman"},
	                {u"зам.", u"Deputy"},
	                {u"и. о.", u"Deputy"},
	                {u"зав.", u"Manager"},
	                {u"исп.", u"Performer"}});

	// Base for the five noun lists that follow, from streets to «др.». It names no gender, and the
	// lists that call RigidEach on it directly, such as the foreign names, go without the Unusual
	// mark.
	const CWords noun = russian.Words({u"Noun", u"CommonNoun", u"Inanimate"});
	// «г.» is City here, as in «г. Москва», and CalendarYear among the words after a number, as in
	// «1990 г.». Likewise «ст. м.» is one entry with a space inside, while «ст.» alone is Article
	// before a number.
	noun.Unusual().RigidEach({{u"ул.", u"Street"},
	                          {u"пер.", u"Alley"},
	                          {u"просп.", u"Avenue"},
	                          {u"пл.", u"TownSquare"},
	                          {u"наб.", u"Embankment"},
	                          {u"бул.", u"Boulevard"},
	                          {u"д.", u"House"},
	                          {u"корп.", u"Edifice"},
	                          {u"кв.", u"Apartment"},
	                          {u"г.", u"City"},
	                          {u"пгт.", u"City"},
	                          {u"пос.", u"Village"},
	                          {u"дер.", u"Village"},
	                          {u"мкр.", u"Area"},
	                          {u"обл.", u"Region"},
	                          {u"респ.", u"Republic"},
	                          {u"р.", u"River"},
	                          {u"оз.", u"Lake"},
	                          {u"ст. м.", u"Station"}});
	// Foreign names keep their spelling.
	noun.RigidEach({{u"Inc.", u"Incorporated"},
	                {u"Corp.", u"CorporationByName"},
	                {u"Co.", u"CompanyByName"},
	                {u"Ltd.", u"LimitedByName"},
	                {u"Bros.", u"BrothersByName"},
	                {u"Jr.", u"TheYounger"},
	                {u"Sr.", u"TheElder"}});
	// March, May, June and July have no entry here. Temporal is added for the months only; the
	// base noun is used without it further down.
	noun.UsedAs(u"Temporal")
		.Unusual()
		.RigidEach({{u"янв.", u"January"},
	                {u"февр.", u"February"},
	                {u"апр.", u"April"},
	                {u"авг.", u"August"},
	                {u"сент.", u"September"},
	                {u"окт.", u"October"},
	                {u"нояб.", u"November"},
	                {u"дек.", u"December"}});
	// «Молоко и т. д.», but «молоко, хлеб, и т. д.» for "milk, bread, etc."
	noun.RigidEach({{u"т. д.", u"SoOn"}, {u"т. п.", u"TheLike"}, {u"и т. д.", u"AndSoOn"}, {u"и др.", u"AndOthers"}});
	// «и др.» has its own entry above as AndOthers; this «др.» is the bare word. «пр.» shares SoOn
	// with «т. д.».
	noun.Unusual().RigidEach({{u"пр.", u"SoOn"}, {u"др.", u"Others"}});

	// These close their phrase, so a capital behind them begins a sentence unless it is that of a known name.
	const CWords unit = russian.Words({u"Noun", u"AfterNumber"}).Unusual();
	// The unit base is Unusual already, so neither list below repeats it. Singular and plural
	// spellings lead to one meaning: «1941 г.» and «1941–1945 гг.» both give CalendarYear.
	unit.UsedAs(u"Temporal")
		.RigidEach({{u"сек.", u"Second"},
	                {u"мин.", u"Minute"},
	                {u"г.", u"CalendarYear"},
	                {u"гг.", u"CalendarYear"},
	                {u"в.", u"Century"},
	                {u"вв.", u"Century"}});
	// A form with a space and one without are separate entries, as «н. э.» and «н.э.», so a new
	// unit that is written both ways needs two. «т.д.» and «т.п.» have their spaced twins among
	// the nouns above, with the same meanings but without AfterNumber.
	unit.RigidEach({{u"т.д.", u"SoOn"},
	                {u"т.п.", u"TheLike"},
	                {u"чел.", u"Somebody"},
	                {u"шт.", u"Piece"},
	                {u"экз.", u"Copy"},
	                {u"руб.", u"Ruble"},
	                {u"коп.", u"Kopeck"},
	                {u"долл.", u"USDollar"},
	                {u"у. е.", u"USDollar"},
	                {u"у.е.", u"USDollar"},
	                {u"грн.", u"Hryvnia"},
	                {u"н. э.", u"Era"},
	                {u"н.э.", u"Era"},
	                {u"г. р.", u"Year of birth"},
	                {u"г.р.", u"Year of birth"},
	                {u"проц.", u"ThePercent"},
	                {u"п. п.", u"Percentage point"},
	                {u"п.п.", u"Percentage point"},
	                {u"б. п.", u"Basis point"},
	                {u"б.п.", u"Basis point"},
	                {u"кв. м.", u"Square meter"},
	                {u"куб. м.", u"Cubic meter"},
	                {u"т.", u"Ton"},
	                {u"барр.", u"Barrel"},
	                {u"км/ч.", u"KilometerPerHour"},
	                {u"л. с.", u"Horsepower"},
	                {u"л.с.", u"Horsepower"}});
	// «5 тыс. книг».
	russian.Words({u"Numeral", u"Cardinal"})
		.UsedAs(u"Multiplied")
		.Unusual()
		.RigidEach(
			{{u"тыс.", u"Thousands"}, {u"млн.", u"Millions"}, {u"млрд.", u"Billions"}, {u"трлн.", u"Trillions"}});
	// The mirror of the units: here the number follows, as in «стр. 10» or «гл. 3». «ок.» is
	// listed for that position too, as in «ок. 100», and so gets the features of a noun.
	russian.Words({u"Noun", u"BeforeNumber"})
		.Unusual()
		.RigidEach({{u"с.", u"Page"},
	                {u"стр.", u"Page"},
	                {u"ст.", u"Article"},
	                {u"п.", u"PointOfList"},
	                {u"пп.", u"PointOfList"},
	                {u"разд.", u"SectionOfText"},
	                {u"илл.", u"Picture"},
	                {u"гл.", u"Chapter"},
	                {u"табл.", u"DataTable"},
	                {u"прим.", u"Note"},
	                {u"ред.", u"PublishedWork"},
	                {u"ч.", u"Part"},
	                {u"тел.", u"Phone"},
	                {u"ок.", u"Approximately"}});

	// The abbreviation is tied to a full word and its meaning, written with a slash between them,
	// rather than to a meaning alone. Clearing IsFlective keeps «см.» from being inflected like
	// the verb it stands for; «т. к.» below is handled the same way.
	russian.Words({u"Verb", u"Imperfective", u"Imperative", u"Singular"})
		.Another(u"см.", u"видеть/Seeing") // «см. стр. 10»
		.IsFlective = false;
	// Shared by the two lists below and by «им.» at the end.
	const CWords adverb = russian.Words({u"Adverb"});
	// «соответственно» is a whole word without a full stop, listed for its meaning Respectively.
	adverb.RigidEach({{u"ср.", u"CompareWith"},
	                  {u"в т. ч.", u"AmongThem"},
	                  {u"соответственно", u"Respectively"},
	                  {u"vs.", u"AsOpposedTo"},
	                  {u"т. н.", u"SoCalled"}});
	// Names of languages count as adverbs: «англ.» means "in English" and does not agree with a
	// noun as an adjective would. French and Italian have two spellings each for one meaning.
	adverb.Unusual().RigidEach({{u"напр.", u"For example"},
	                            {u"т. е.", u"In other words"},
	                            {u"сокр.", u"In short"},
	                            {u"совр.", u"Now"},
	                            {u"англ.", u"In English"},
	                            {u"лат.", u"In Latin"},
	                            {u"греч.", u"In Greek"},
	                            {u"фр.", u"In French"},
	                            {u"франц.", u"In French"},
	                            {u"ит.", u"In Italian"},
	                            {u"итал.", u"In Italian"},
	                            {u"рус.", u"In Russian"},
	                            {u"укр.", u"In Ukrainian"}});
	// «Т. к. он спит».
	russian.Words({u"Conjunction"}).Another(u"т. к.", u"так как/Reason").IsFlective = false;
	// Much is named after somebody. No slot takes this word, so the pronoun wins wherever it makes a tree.
	adverb.Rigid(u"им.", {u"Relation"});
}
