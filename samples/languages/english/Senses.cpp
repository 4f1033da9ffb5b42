#include "languages/Transformations.h"
#include "languages/Vocabulary.h"
#include "languages/english/Syntax.h"

// What stands beside a word tells which of its meanings it has, where the words themselves fit as well either way.
namespace {

// "I put the book on the table", "they cut the bread": these verbs don't show that it is past, but one thing is mostly
// handled once.
void addUnseenPast(CLanguage& english)
{
	std::vector<CCondition> verbs;
	for (const std::u16string_view verb : {u"put", u"cut", u"hit", u"hurt", u"set", u"shut", u"quit", u"let"}) {
		for (const DictionaryWriter::CLexemeDescription& lexeme : english.Lexemes.All()) {
			if (lexeme.Lemma != verb)
				continue;
			for (const CLanguage::CClass* const meaning : lexeme.LexicalVariants) {
				if (meaning->IsBelow(english.Meaning(u"Process")))
					verbs.push_back(CheckSemanticClass(meaning->Name));
			}
		}
	}
	const CCondition isOneThing = {
		CheckSemanteme(u"Singular"),
		CheckOr({CheckSemanteme(u"Definite"), CheckSemanteme(u"Indefinite"), HasRole(u"Possessor")})};
	const CCondition isNotOneOther = CheckOr({SpeaksOrListens(), CheckSemanteme(u"Plural")});
	AddAnalysisRule(
		english, u"What was done unseen",
		Production({CheckSemanteme(u"Present"), CheckGrammeme(u"NoAuxiliary"), CheckGrammeme(u"Predicate"),
	                CheckGrammeme(u"Statement"), CheckOr(verbs), HasRole(u"Object", isOneThing),
	                HasRole(u"Agent", isNotOneOther), CheckNot(HasRole(u"Manner")), CheckNot(HasRole(u"Condition")),
	                CheckSlot(u"Content"), CheckNot(CheckSemanteme(u"Command"))},
	               {Default({u"Tense"}), SetSemanteme(u"Past")}));
}

// What nobody knows could be anything that tells what a verb means: "made a blarg" has the plainest sense.
void addUseOfUnknownThings(CLanguage& english)
{
	constexpr std::pair<std::u16string_view, std::u16string_view> plainest[] = {
		{u"make", u"Doing"},          {u"take", u"Taking"},        {u"break", u"Breaking"},   {u"catch", u"Catching"},
		{u"lose", u"Losing"},         {u"keep", u"KeepingThings"}, {u"miss", u"Overlooking"}, {u"change", u"Changing"},
		{u"leave", u"LeavingBehind"}, {u"draw", u"Drawing"},       {u"solve", u"Solving"},    {u"share", u"Sharing"}};
	std::vector<CRule> rules;
	for (const auto& [verb, meaning] : plainest) {
		std::vector<CCondition> special;
		for (const DictionaryWriter::CLexemeDescription& lexeme : english.Lexemes.All()) {
			for (const CLanguage::CClass* const variant : lexeme.LexicalVariants) {
				if (lexeme.Lemma == verb && variant->IsBelow(english.Meaning(u"DoneWithThings")))
					special.push_back(CheckSemanticClass(variant->Name));
			}
		}
		if (!special.empty())
			rules.push_back(Production(CheckOr(special), SetSemanticClass(meaning)));
	}
	const CCondition isUnknown = IsAny({u"Unknown", u"Name"});
	AddAnalysisRule(english, u"What is done with unknown things",
	                Provided({CheckSemanticClass(u"DoneWithThings"), HasRole(u"Object", isUnknown)}, FirstOf(rules)));
}

// "Apple pie" is «яблочный пирог» where the other language has an adjective for the thing, but «номер телефона».
void addKindsOfThings(CLanguage& english)
{
	AddAnalysisRule(english, u"What a ticket is for", // «билет на поезд»
	                Production({CheckSurfaceSlot(u"Modifier"), IsAny({u"Vehicle", u"Event"}),
	                            IsBelow(CheckSemanticClass(u"Ticket"))},
	                           SetSlot(u"Matter")));
	constexpr std::uint16_t russian = 0x0419;
	std::vector<CCondition> things;
	for (const CLanguage::CClass* const thing : english.Vocabulary->GetThingsWithAdjectives(russian)) {
		if (thing->Name != u"Phone")
			things.push_back(CheckSemanticClass(thing->Name));
	}
	AddAnalysisRule(
		english, u"What kind of thing",
		Production({CheckSurfaceSlot(u"Modifier"), CheckSlot(u"Whole"), CheckOr(things)}, SetSlot(u"Kind")));
}

// "She", even if an earlier sentence has told who she is.
CCondition isSomebody()
{
	return CheckOr({CheckSemanticClass(u"Being"),
	                SpeaksOrListens(),
	                CheckSemanteme(u"Male"),
	                CheckSemanteme(u"Female"),
	                {CheckGrammeme(u"Personal"), CheckOr({ShowsOnly(u"Masculine"), ShowsOnly(u"Feminine")})}});
}

using TPairs = std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>;

class CSenses {
public:
	explicit CSenses(CLanguage& english) : english(english) {}

	void ReadNouns() const;
	void ReadNounsByNeighbours() const;
	void ReadByWhoDoesIt() const;
	void ReadDeedsToPeople() const;
	void ReadFixedDeeds() const;
	void ReadDeedsWithThings() const;
	void ReadWishes() const;
	void ReadDeedsWithoutThings() const;
	void ReadQualities() const;
	void ReadTimeTaken() const;
	void ReadWaysThere() const;
	void ReadTastes() const;
	void ReadLanguages() const;
	void ReadAches() const;
	void ReadPrepositionsLeftBehind() const;
	void ReadPerfects() const;
	void ReadQuestions() const;
	void ReadRequests() const;
	void ReadStatesOfThings() const;
	void ReadStatesOfPeople() const;
	void ReadAbilities() const;
	void ReadThanks() const;
	void ReadWhatIsNoLonger() const;
	void ReadHopes() const;

private:
	CLanguage& english;

	void read(std::u16string name, const CCondition& use, std::u16string_view meaning) const
	{
		AddSense(english, std::move(name), use, meaning);
	}
	// "Fill in a form", "walk in the woods": what the noun belongs to tells which thing it is.
	void readBeside(std::u16string_view noun, CLanguage::TNames heads, std::u16string_view meaning) const
	{
		read(std::u16string(meaning) + u" beside a verb", {CheckSemanticClass(noun), IsBelow(IsAny(heads))}, meaning);
	}
	// "A bar of chocolate", "the top of the mountain".
	void readOf(std::u16string_view noun, CLanguage::TNames wholes, std::u16string_view meaning) const
	{
		const CCondition isOne = IsAny(wholes);
		read(std::u16string(meaning) + u" of something",
		     {CheckSemanticClass(noun), CheckOr({HasRole(u"Whole", isOne), HasRole(u"Possessor", isOne)})}, meaning);
	}
	// "Set a record", "gave a speech": both words tell what the other means.
	void readTogether(std::u16string_view verb, std::u16string_view object, std::u16string_view deed,
	                  std::u16string_view thing) const
	{
		AddAnalysisRule(english, u"Together " + std::u16string(deed),
		                Production({CheckSemanticClass(verb),
		                            CheckChild("thing", {CheckSlot(u"Object"), CheckSemanticClass(object)})},
		                           {SetSemanticClass(deed), ModifyVariable("thing", SetSemanticClass(thing))}));
	}
};

void CSenses::ReadNounsByNeighbours() const
{
	readBeside(u"fire/Fire", {u"BringingAbout", u"Causing", u"Extinguishing", u"GettingStarted", u"BreakingOut"},
	           u"Blaze");
	readBeside(u"PushButton", {u"FallingOff"}, u"ClothingButton");
	readBeside(u"AlarmSystem", {u"SettingClock"}, u"AlarmClock");
	readBeside(u"Match", {u"LightingSomething"}, u"Matchstick");
	readBeside(u"Email", {u"Checking"}, u"Mail");
	readBeside(u"form/Shape", {u"FillingIn", u"Signing", u"SigningName"}, u"Questionnaire");
	readBeside(u"Case", {u"WorkingOn", u"Investigating", u"Solving", u"SolvingCrimes"}, u"Matter");
	readBeside(u"Memory", {u"Sharing"}, u"Recollection");
	readBeside(u"BankCheck", {u"Having", u"Getting", u"Bringing"}, u"Bill");
	readOf(u"Bar", {u"SweetThing"}, u"BarOfChocolate");
	readOf(u"Bar", {u"Soap"}, u"Piece");
	readOf(u"Top", {u"Mountain", u"Hill"}, u"Peak");
	readOf(u"BedSheet", {u"Material"}, u"SheetOfPaper");
	readOf(u"Line", {u"Text"}, u"TextLine");
	readOf(u"TheCharacter", {u"Text", u"Artwork"}, u"StoryCharacter");
	readOf(u"Waste", {u"Period", u"Money", u"Strength"}, u"WasteOfSomething");
	readOf(u"Matter", {u"Period", u"Life"}, u"TheQuestion");
	const CCondition isMain = HasRole(u"Quality", IsAny({u"Main", u"Favorite"}));
	read(u"The main character", {CheckSemanticClass(u"TheCharacter"), isMain}, u"StoryCharacter");
	read(u"A favourite subject", {CheckSemanticClass(u"TheTopic"), isMain}, u"SchoolSubject");
	read(u"The first letter", {CheckSemanticClass(u"Letter"), HasRole(u"PlaceInRow")}, u"Character");
	read(u"The last line",
	     {CheckSemanticClass(u"Line"),
	      CheckOr({HasRole(u"PlaceInRow"), HasRole(u"Quality", CheckSemanticClass(u"Last"))})},
	     u"TextLine");
	read(u"Memories", {CheckSemanticClass(u"Memory"), CheckOr({CheckSemanteme(u"Plural"), HasRole(u"Whole")})},
	     u"Recollection");
	// "Your order is ready", but "your order was carried out".
	read(u"What somebody ordered",
	     {CheckSemanticClass(u"CommandOfSomebody"),
	      CheckOr({IsBelow(IsAny({u"Bringing", u"Taking", u"Delivering", u"Arriving", u"Coming"})),
	               {CheckSlot(u"Bearer"), HasRole(u"Possessor")}})},
	     u"OrderOfGoods");
	// "There is no room in the car", but "there is a room".
	const CCondition isOfNoNumber = {CheckNot(CheckSemanteme(u"Definite")), CheckNot(HasRole(u"Possessor")),
	                                 CheckNot(CheckGrammeme(u"WithIndefiniteArticle")), CheckSemanteme(u"Singular"),
	                                 CheckNot(HasRole(u"Quantity", CheckSemanticClass(u"One")))};
	read(u"Room for something",
	     {CheckSemanticClass(u"Room"), CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Object")}), isOfNoNumber,
	      IsBelow(IsAny({u"Existence", u"Having", u"Doing"}))},
	     u"FreeSpace");
}

void CSenses::ReadNouns() const
{
	ReadNounsByNeighbours();
	// "On the third floor".
	read(u"Floor of a house", {CheckSemanticClass(u"Floor"), HasRole(u"PlaceInRow")}, u"Storey");
	// "My glasses" are mostly for the eyes, "two glasses" and "glasses of water" for drinking.
	read(u"Glasses",
	     {CheckSemanticClass(u"Glass"), CheckSemanteme(u"Plural"), HasRole(u"Possessor"),
	      CheckNot(HasRole(u"Quantity")), CheckNot(HasRole(u"Whole"))},
	     u"Glasses");
	// What stands around a noun: "the head of the company", "some rest", "a date with her", "the state pays".
	const CCondition isUnspecified = {CheckNot(CheckSemanteme(u"Definite")), CheckNot(HasRole(u"Possessor"))};
	const CCondition isHad = {CheckSlot(u"Object"), IsBelow(IsAny({u"Having", u"Needing"}))};
	const CCondition isLed = IsAny({u"Place", u"Group"});
	read(u"A hall between rooms", // "at the end of the hall"
	     {CheckSemanticClass(u"hall/Hall"),
	      CheckOr({CheckSlot(u"Along"), {CheckSlot(u"Whole"), IsBelow(CheckSemanticClass(u"End"))}})},
	     u"Corridor");
	// "Back from holiday", "our holiday", "needs a holiday".
	read(u"A holiday from work",
	     {CheckSemanticClass(u"holiday/Holiday"), CheckNot(HasRole(u"Quality")), // not "my favourite holiday"
	      CheckOr({HasRole(u"Possessor"), isHad, {CheckSlot(u"Origin"), ShowsOnly(u"Undetermined")}})},
	     u"Vacation");
	// "Sent me a card", "a card from Spain", but "pays by card".
	read(u"A card with a picture",
	     {CheckSemanticClass(u"card/Card"),
	      CheckOr({HasRole(u"Origin"), {CheckSlot(u"Object"), IsBelow(IsAny({u"Sending", u"Writing"}))}})},
	     u"Postcard");
	read(u"Head of many",
	     {CheckSemanticClass(u"Head"), CheckOr({HasRole(u"Whole", isLed), HasRole(u"Possessor", isLed)})},
	     u"HeadOfMany");
	read(u"Some rest", {CheckSemanticClass(u"Remainder"), CheckNot(HasRole(u"Whole")), isUnspecified}, u"Leisure");
	read(u"A date with somebody", {CheckSemanticClass(u"CalendarDate"), isHad, isUnspecified}, u"RomanticDate");
	read(u"Our date", {CheckSemanticClass(u"CalendarDate"), HasRole(u"Possessor", IsAny({u"Speaker", u"Listener"}))},
	     u"RomanticDate");
	const CCondition isOne = CheckSemanteme(u"Indefinite"); // "we need a change"
	read(u"Change in a pocket",
	     {CheckSemanticClass(u"Change"), isHad, isUnspecified, CheckNot(HasRole(u"Quality")), CheckNot(isOne)},
	     u"SmallChange");
	read(u"The state",
	     {CheckSemanticClass(u"StateOfThings"), CheckSlot(u"Agent"), IsBelow(CheckSemanticClass(u"Transfer"))},
	     u"TheGoverning");
	read(u"In good condition", {CheckSemanticClass(u"TheCondition"), CheckSlot(u"Inside"), HasRole(u"Quality")},
	     u"StateOfThings");
	read(u"Washing dishes",
	     {CheckSemanticClass(u"Dish"), CheckSemanteme(u"Plural"), CheckSlot(u"Object"),
	      IsBelow(IsAny({u"Washing", u"DoingDishes"}))},
	     u"Dishware");
	read(u"Works at a plant",
	     {CheckSemanticClass(u"Plant"), CheckSlot(u"Nearness"), IsBelow(CheckSemanticClass(u"Working"))}, u"Factory");
	const CCondition isOfSomething = CheckOr({HasRole(u"Whole"), HasRole(u"Possessor")});
	read(u"A fan of something", {CheckSemanticClass(u"ElectricFan"), CheckOr({isOfSomething, CheckSlot(u"Identity")})},
	     u"Fan");
	read(u"The third grade", {CheckSemanticClass(u"Grade"), HasRole(u"PlaceInRow")}, u"SchoolClass");
	read(u"Standing in line",
	     {CheckSemanticClass(u"Line"), CheckSlot(u"Inside"), IsBelow(IsAny({u"Standing", u"Waiting"}))}, u"Queue");
	AddAnalysisRule(english, u"A glass door", // «стеклянная дверь»
	                Production({CheckSemanticClass(u"Glass"), CheckSurfaceSlot(u"Modifier")},
	                           {SetSemanticClass(u"GlassMaterial"), SetSlot(u"Kind")}));
	read(u"What takes a boat", // does not travel by it
	     {CheckSemanticClass(u"GoingBy"), HasRole(u"Agent", IsAny({u"Thing", u"Place"}))}, u"Taking");
	read(u"Somebody's nails", {CheckSemanticClass(u"IronNail"), HasRole(u"Possessor")}, u"Fingernail");
	read(u"Whose turn", {CheckSemanticClass(u"turn/Turn"), HasRole(u"Possessor")}, u"Queue");
	read(u"Sewing on a button", {CheckSemanticClass(u"PushButton"), IsBelow(IsAny({u"SewingOn", u"Losing"}))},
	     u"ClothingButton");
	// "I had a strange dream", but "I have a dream".
	const CCondition isDreamt = {CheckSlot(u"Object"),
	                             IsBelow({CheckSemanticClass(u"Having"), CheckSemanteme(u"Past")})};
	read(u"A dream at night", {CheckSemanticClass(u"Dream"), CheckOr({isDreamt, CheckSlot(u"Inside")})},
	     u"DreamAtNight");
	read(u"Seeing without glasses", {CheckSemanticClass(u"Glass"), CheckSemanteme(u"Plural"), CheckSlot(u"Lack")},
	     u"Glasses");
	read(u"How many there are", {CheckSemanticClass(u"Number"), CheckChild(NoVariable, CheckSurfaceSlot(u"Owner"))},
	     u"TheQuantity");
}

void CSenses::ReadByWhoDoesIt() const
{
	// "When will you finish?": what somebody does, not he, comes to its end.
	const CCondition isSomebodyThere = HasRole(u"Agent", isSomebody());
	read(u"Who finishes", {CheckSemanticClass(u"Ending"), CheckNot(CheckSemanticClass(u"Dying")), isSomebodyThere},
	     u"Finishing");
	read(u"Whom one asks", // "ask the teacher"
	     {CheckSemanticClass(u"ask/Asking"), HasRole(u"Object"),
	      CheckNot(CheckOr({HasRole(u"Content"), HasRole(u"Purpose")}))},
	     u"Inquiring");
	read(u"What somebody can't remember", {CheckSemanticClass(u"Remembering"), IsBelow(CheckSemanticClass(u"Ability"))},
	     u"Recalling");
	read(u"Who starts", {CheckSemanticClass(u"GettingStarted"), isSomebodyThere}, u"Beginning");
	const CCondition goesSomewhere = CheckOr({HasRole(u"Aim"), HasRole(u"Origin"), HasRole(u"Inside")});
	read(u"Who can drive",
	     {CheckSemanticClass(u"DrivingThere"), CheckNot(goesSomewhere),
	      IsBelow(IsAny({u"Ability", u"Mastering", u"Knowing", u"Teaching", u"Young", u"Old"}))},
	     u"DrivingSkill");
	// "The end was sad": it isn't the end that grieves.
	AddAnalysisRule(english, u"What makes sad",
	                Production({CheckSemanticClass(u"BeingSad"), CheckNot(isSomebodyThere),
	                            CheckChild("what", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Sad"), ModifyVariable("what", SetSlot(u"Bearer"))}));
	AddAnalysisRule(english, u"Nobody else", // but "who else", «кто ещё»
	                Production({CheckSemanticClass(u"SomebodyElse"), IsBelow(IsAny({u"Nobody", u"Everyone"}))},
	                           {SetSemanticClass(u"OtherThanThat"), SetSlot(u"Quality")}));
	AddAnalysisRule(english, u"Who answers the door opens it",
	                Production(CheckSemanticClass(u"AnsweringDoor"),
	                           {SetSemanticClass(u"Opening"),
	                            NewChild(SetSemanticClass(u"Door"),
	                                     {SetSlot(u"Object"), SetSemanteme(u"Definite"), SetSemanteme(u"Singular")})}));
	AddAnalysisRule(english, u"What somebody gives up", // "gave up smoking" didn't do so meanwhile
	                Production({IsAny({u"Quitting", u"QuittingOccupation"}),
	                            CheckChild("deed", {CheckSlot(u"Simultaneity"), CheckGrammeme(u"Dependent")})},
	                           {SetSemanticClass(u"QuittingOccupation"), ModifyVariable("deed", SetSlot(u"Content"))}));
	read(u"Who gives up",
	     {IsAny({u"Quitting", u"QuittingOccupation"}), CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Content"))},
	     u"Surrendering");
	// «Он женился», «она вышла замуж», but «они поженились».
	const auto readMarriage = [&](std::u16string_view sex, std::u16string_view gender, std::u16string_view kin,
	                              std::u16string_view meaning) {
		read(std::u16string(sex) + u" gets married",
		     {CheckSemanticClass(u"GettingMarried"),
		      HasRole(u"Agent", {CheckSemanteme(u"Singular"),
		                         CheckOr({CheckSemanteme(sex), ShowsOnly(gender), CheckSemanticClass(kin)})})},
		     meaning);
	};
	readMarriage(u"Male", u"Masculine", u"Kinsman", u"Marrying");
	readMarriage(u"Female", u"Feminine", u"Kinswoman", u"MarryingHusband");
	read(u"What sells well",
	     {CheckSemanticClass(u"Selling"), CheckNot(HasRole(u"Object")), CheckNot(isSomebodyThere), HasRole(u"Agent")},
	     u"BeingSold");
	read(u"How an exam goes",
	     {CheckSemanticClass(u"Going"), HasRole(u"Agent", CheckSemanticClass(u"Event")), HasRole(u"Manner")},
	     u"PassingWell");
	read(u"What worked",
	     {CheckSemanticClass(u"Working"), CheckSemanteme(u"Past"), CheckNot(HasRole(u"Manner")),
	      CheckNot(HasRole(u"Time")),
	      HasRole(u"Agent", CheckOr({CheckSemanteme(u"Neither"), IsAny({u"Notion", u"Shown"})}))},
	     u"WorkingAsPlanned");
	AddAnalysisRule(
		english, u"Working for a company",
		GiveRole(CheckSemanticClass(u"Working"), CheckSemanticClass(u"Institution"), u"Purpose", u"Inside"));
	read(u"Who works out", {CheckSemanticClass(u"WorkingOut"), isSomebodyThere}, u"Training");
	read(u"What heals", {CheckSemanticClass(u"Curing"), CheckNot(HasRole(u"Object")), CheckNot(isSomebodyThere)},
	     u"GettingHealed");
	read(u"Who made up", {CheckSemanticClass(u"Devising"), CheckNot(HasRole(u"Object")), isSomebodyThere},
	     u"Reconciling");
	read(u"What gets better", {CheckSemanticClass(u"Recovering"), CheckNot(isSomebodyThere)}, u"GettingBetter");
	// "Moved to London", but "moved to the door".
	const CCondition homes = IsAny({u"Territory", u"City", u"Continent", u"Edifice", u"Apartment"});
	read(u"Moving house",
	     {CheckSemanticClass(u"Movement"), CheckSemanticClass(u"move/Movement"), HasRole(u"Aim", homes)},
	     u"Relocation");
	read(u"Who moved last month",
	     {CheckSemanticClass(u"Movement"), CheckSemanticClass(u"move/Movement"), isSomebodyThere,
	      CheckOr({HasRole(u"Time"), HasRole(u"Ago")})},
	     u"Relocation");
	AddAnalysisRule(english, u"When an event was moved to", // "the meeting was moved to Thursday"
	                GiveRole(CheckSemanticClass(u"MovingEvent"), CheckSemanticClass(u"Period"), u"Until", u"Purpose"));
	for (const auto& [his, he] :
	     {std::pair(u"my/Speaker", u"I/Speaker"), std::pair(u"your/Listener", u"you/Listener"),
	      std::pair(u"his/Mentioned", u"he/Mentioned"), std::pair(u"her/Mentioned", u"she/Mentioned"),
	      std::pair(u"their/Mentioned", u"they/Mentioned"), std::pair(u"our/Speaker", u"we/Speaker")})
		AddAnalysisRule(english, std::u16string(his) + u" place", // «у меня»
		                Production({CheckSemanticClass(u"place/Place"), CheckSlot(u"Nearness"),
		                            CheckChild("who", CheckSemanticClass(his))},
		                           ReplaceCurrentConstituent("who", {SetSlotOfVariable(This), SetSemanticClass(he)})));
	AddAnalysisRule(english, u"Somebody's place", // "at Anna's place": «у Анны»
	                Production({CheckSemanticClass(u"place/Place"), CheckSlot(u"Nearness"),
	                            CheckChild("who", {CheckSlot(u"Possessor"), CheckGrammeme(u"Noun")})},
	                           ReplaceCurrentConstituent("who", SetSlotOfVariable(This))));
	AddAnalysisRule(english, u"How long something is delayed", // «задержался на три часа»
	                GiveRole(IsAny({u"GettingDelayed", u"Delaying"}), HasRole(u"Quantity"), u"NotLater", u"ForTime"));
	AddAnalysisRule(english, u"Fish to eat",
	                Production({CheckSemanticClass(u"fish/Fish"), CheckSlot(u"Object"), CheckNot(HasRole(u"Quantity")),
	                            IsBelow(IsAny({u"EatingAndDrinking", u"Emotion"}))},
	                           {SetSemanticClass(u"FishMeat"), Default({u"Number"}), SetSemanteme(u"Singular")}));
	read(u"What drops", {CheckSemanticClass(u"Dropping"), CheckNot(HasRole(u"Object")), HasRole(u"Agent")}, u"Falling");
	read(u"Who separated", {CheckSemanticClass(u"GettingDivided"), isSomebodyThere}, u"SplittingUp");
	const CCondition isNobody = CheckNot(HasRole(u"Agent"));
	AddAnalysisRule(
		english, u"Is this seat taken?",
		Production({CheckSemanticClass(u"Taking"), isNobody, HasRole(u"Object", IsAny({u"Seat", u"Furniture"}))},
	               SetSemanticClass(u"Occupying")));
	read(u"Teaching French",
	     {CheckSemanticClass(u"Teaching"), HasRole(u"Object", IsAny({u"NamedLanguage", u"Science", u"Music"}))},
	     u"TeachingSubject");
	read(u"Who just teaches",
	     {CheckSemanticClass(u"Teaching"), CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Addressee")),
	      CheckNot(HasRole(u"Content"))},
	     u"TeachingSubject");
	read(u"Coming along", {CheckSemanticClass(u"Coming"), CheckSemanteme(u"Ongoing"), HasRole(u"Company")}, u"Going");
	read(u"What somebody means", {CheckSemanticClass(u"Signifying"), isSomebodyThere}, u"HavingInMind");
	read(u"What something means", {CheckSemanticClass(u"HavingInMind"), CheckNot(isSomebodyThere)}, u"Signifying");
}

// What is done to people often has a verb of its own.
void CSenses::ReadDeedsToPeople() const
{
	const CCondition isDoneToSomebody = HasRole(u"Object", isSomebody());
	read(u"Whom one hurts", {CheckSemanticClass(u"hurt/Hurting"), isDoneToSomebody}, u"HurtingSomebody");
	read(u"Treating somebody somehow", {CheckSemanticClass(u"TreatingIllness"), HasRole(u"Manner")},
	     u"BehavingTowards");
	read(u"Say hello to him", {CheckSemanticClass(u"SayingHello"), CheckSemanteme(u"Command"), HasRole(u"Object")},
	     u"SendingRegards");
	// "You should see a doctor".
	read(u"Seeing a doctor",
	     {CheckSemanticClass(u"Seeing"), HasRole(u"Object", CheckSemanticClass(u"Doctor")),
	      IsBelow(IsAny({u"Duty", u"Needing", u"Wanting"}))},
	     u"ConsultingDoctor");
	// "Don't tell Dad": whom one tells is no news.
	AddAnalysisRule(english, u"Telling somebody",
	                GiveRole({CheckSemanticClass(u"tell/Saying"), CheckNot(HasRole(u"Addressee"))},
	                         CheckSemanticClass(u"Being"), u"Object", u"Addressee"));
	read(u"Watch the children!", {CheckSemanticClass(u"Watching"), isDoneToSomebody, CheckSemanteme(u"Command")},
	     u"LookingAfter");
	read(u"Watching somebody", {CheckSemanticClass(u"Watching"), isDoneToSomebody, CheckNot(HasRole(u"Content"))},
	     u"WatchingOver");
	read(u"Raising children",
	     {CheckSemanticClass(u"Raising"), HasRole(u"Object", IsAny({u"Kinsman", u"Kinswoman", u"Child"}))},
	     u"BringingUp");
}

// The verb and its object are one verb elsewhere.
void CSenses::ReadFixedDeeds() const
{
	AddAnalysisRule(english, u"Changing one's mind",
	                Production({CheckSemanticClass(u"Changing"),
	                            CheckChild("mind", {CheckSlot(u"Object"), CheckSemanticClass(u"Intellect")})},
	                           {SetSemanticClass(u"ChangingMind"), DeleteVariable("mind")}));
	AddAnalysisRule(english, u"Not a word", // «не сказал ни слова»
	                Production({CheckSemanticClass(u"Saying"), CheckSemanteme(u"Negative"),
	                            CheckChild("word", {CheckSlot(u"Object"), CheckSemanticClass(u"Word"),
	                                                CheckSemanteme(u"Indefinite"), CheckNot(CheckChild(NoVariable))})},
	                           {SetSemanticClass(u"SayingNoWord"), DeleteVariable("word")}));
	readTogether(u"Taking", u"TabletComputer", u"TakingMedicine", u"Pill");
	read(u"Changing on the way", // to another train
	     {CheckSemanticClass(u"GettingDifferent"), HasRole(u"Agent", SpeaksOrListens()),
	      CheckChild(NoVariable, TellsPlace())},
	     u"ChangingTrains");
	AddAnalysisRule(english, u"Working late", // «допоздна»
	                Production({CheckSemanticClass(u"Late"), CheckNot(CheckSemanteme(u"Comparative")),
	                            IsBelow(IsAny({u"Working", u"Staying"}))},
	                           {SetSemanticClass(u"Until late"), SetSlot(u"Manner"), Default({u"Degree"})}));
	AddAnalysisRule(
		english, u"Losing one's way",
		Production({CheckSemanticClass(u"Losing"),
	                CheckChild("way", {CheckSlot(u"Object"), CheckSemanticClass(u"Way"), HasRole(u"Possessor")})},
	               {SetSemanticClass(u"GettingLost"), DeleteVariable("way")}));
	AddAnalysisRule(english, u"Making up one's mind",
	                Production({CheckSemanticClass(u"Devising"),
	                            CheckChild("mind", {CheckSlot(u"Object"), CheckSemanticClass(u"Intellect")})},
	                           {SetSemanticClass(u"Deciding"), DeleteVariable("mind")}));
}

// "Caught the bus", "caught the ball": the thing tells what is done to it.
void CSenses::ReadDeedsWithThings() const
{
	read(u"Missing a part", {CheckSemanticClass(u"MissingSomebody"), HasRole(u"Object", IsAny({u"FirstPart", u"End"}))},
	     u"Overlooking");
	read(u"Spending days", {CheckSemanticClass(u"Spending"), HasRole(u"Object", CheckSemanticClass(u"Period"))},
	     u"SpendingTime");
	read(u"Telling jokes", {CheckSemanticClass(u"tell/Saying"), HasRole(u"Object", CheckSemanticClass(u"Joke"))},
	     u"Telling");
	const CCondition shows = IsAny({u"Movie", u"Performance", u"Match"});
	read(u"Seeing a movie", {CheckSemanticClass(u"Seeing"), HasRole(u"Object", shows)}, u"Watching");
	readTogether(u"PuttingUpright", u"WrittenRecord", u"SettingRecords", u"Record");
	readTogether(u"Breaking", u"WrittenRecord", u"BeatingRecords", u"Record");
	readTogether(u"Giving", u"Speech", u"GivingSpeech", u"Speech");
	readTogether(u"Giving", u"Shot", u"GivingInjection", u"Injection");
	readTogether(u"Giving", u"Gift", u"GivingPresents", u"Gift");
	read(u"Spending time on something",
	     {CheckSemanticClass(u"SpendingTime"), HasRole(u"Object", CheckSemanticClass(u"Time")),
	      HasRole(u"Surface", CheckNot(CheckSemanticClass(u"Place")))},
	     u"Spending");
	read(u"Giving something for a birthday",
	     {CheckSemanticClass(u"Giving"), HasRole(u"Purpose", IsAny({u"Birthday", u"Christmas"}))}, u"GivingPresents");
	readTogether(u"SwitchingOff", u"IronMetal", u"SwitchingOff", u"FlatIron");
	readTogether(u"SwitchingOn", u"IronMetal", u"SwitchingOn", u"FlatIron");
	read(u"Getting into a car",
	     {CheckSemanticClass(u"GettingInto"), HasRole(u"Object", CheckSemanticClass(u"Vehicle"))}, u"SittingDownInCar");
	read(u"Catching a bus", {CheckSemanticClass(u"Catching"), HasRole(u"Object", CheckSemanticClass(u"Vehicle"))},
	     u"CatchingVehicle");
	read(u"Getting a joke", {CheckSemanticClass(u"Getting"), HasRole(u"Object", CheckSemanticClass(u"Joke"))},
	     u"Understanding");
	read(u"Playing a song", {CheckSemanticClass(u"Playing"), HasRole(u"Object", CheckSemanticClass(u"Music"))},
	     u"Performing");
	AddAnalysisRule(english, u"Over a fence",
	                GiveRole(IsAny({u"Jumping", u"Climbing", u"Flying"}), {}, u"Over", u"Through"));
}

// Who politely asks for something has, or likes, nothing yet.
void CSenses::ReadWishes() const
{
	read(u"What one asks for", // "can I have the bill?"
	     {CheckSemanticClass(u"Having"), CheckSlot(u"Content"),
	      IsBelow({CheckSemanticClass(u"Ability"), CheckSemanteme(u"Question"),
	               HasRole(u"Agent", CheckSemanticClass(u"Speaker"))})},
	     u"Getting");
	read(u"What one would like", {CheckSemanticClass(u"Liking"), CheckGrammeme(u"WithWould")}, u"Wanting");
}

// "Our team lost", "are you ready to order?": nothing is named that it is done to.
void CSenses::ReadDeedsWithoutThings() const
{
	read(u"Who lost", // "our team lost again"
	     {CheckSemanticClass(u"Losing"), CheckNot(HasRole(u"Object")), CheckNot(CheckGrammeme(u"Passive"))},
	     u"LosingGame");
	read(u"Ready to order",
	     {CheckSemanticClass(u"GivingOrders"),
	      CheckNot(CheckOr({HasRole(u"Object"), HasRole(u"Addressee"), HasRole(u"Content")}))},
	     u"OrderingGoods");
}

void CSenses::ReadQualities() const
{
	const CCondition sold = IsAny({u"Museum", u"Ticket", u"Event", u"Food", u"Drink"});
	read(u"What is free", {CheckSemanticClass(u"Free"), HasRole(u"Bearer", sold)}, u"FreeOfCharge");
	const CCondition isRelative = IsAny({u"Kinsman", u"Kinswoman"});
	for (const auto& [age, relative] : TPairs{{u"Old", u"OlderRelative"}, {u"Young", u"YoungerRelative"}})
		AddAnalysisRule(english, std::u16string(relative),
		                Production({CheckSemanticClass(age), CheckSemanteme(u"Comparative"), CheckSlot(u"Quality"),
		                            IsBelow(isRelative)},
		                           {SetSemanticClass(relative), Default({u"Degree"})}));
	// "He is short": people aren't short as a street is.
	const CCondition isOfSomebody = HasRole(u"Bearer", isSomebody());
	read(u"Who is short", {CheckSemanticClass(u"Short"), isOfSomebody}, u"ShortPerson");
	read(u"Who is full", {CheckSemanticClass(u"Full"), isOfSomebody, CheckNot(HasRole(u"Object"))}, u"Fullness");
	// "My watch is slow", but "the bus is slow".
	for (const auto& [lag, slow] : TPairs{{u"BeingSlow", u"Slow"}, {u"BeingFast", u"Fast"}})
		AddAnalysisRule(english, u"Things that are " + std::u16string(slow),
		                Production({CheckSemanticClass(lag),
		                            CheckChild("what", {CheckSlot(u"Agent"), CheckNot(IsAny({u"Watch", u"Clock"}))})},
		                           {SetSemanticClass(slow), ModifyVariable("what", SetSlot(u"Bearer"))}));
	AddAnalysisRule(
		english, u"Who is always late",
		Production({CheckSemanticClass(u"Lateness"),
	                CheckChild("who", {CheckSlot(u"Bearer"), CheckOr({isSomebody(), CheckSemanticClass(u"Vehicle")})}),
	                CheckChild("what", CheckSlot(u"Purpose"), TPresence::Optional)},
	               {SetSemanticClass(u"BeingLate"), ModifyVariable("who", SetSlot(u"Agent")),
	                ModifyVariable("what", SetSlot(u"Object"))}));
	AddAnalysisRule(english, u"How late somebody is", // "two hours late"
	                Production({CheckSemanticClass(u"Existence"), CheckChild("late", CheckSemanticClass(u"late/Late")),
	                            CheckChild("time", CheckSlot(u"Throughout"))},
	                           {SetSemanticClass(u"BeingLate"), DeleteVariable("late"),
	                            ModifyVariable("time", SetSlot(u"ForTime"))}));
	// "What is wrong with your phone?", "what's the matter with it?": «что случилось с телефоном?»
	const CCondition isWhat = {CheckOr({CheckSlot(u"Bearer"), CheckSlot(u"Agent")}), CheckSemanticClass(u"What")};
	const CCondition asksOfThing = {CheckChild("what", isWhat), CheckChild("thing", CheckSlot(u"Company"))};
	const CAction happened = {SetSemanticClass(u"HappeningTo"), Default({u"Tense"}), SetSemanteme(u"Past"),
	                          ModifyVariable("what", SetSlot(u"Agent")), ModifyVariable("thing", SetSlot(u"Object"))};
	AddAnalysisRule(english, u"What is wrong with something",
	                FirstOf({Production({IsAny({u"Wrongness", u"Incorrect"}), asksOfThing}, happened),
	                         Production({CheckSemanticClass(u"Existence"), asksOfThing,
	                                     CheckChild("matter", {CheckSlot(u"Identity"), CheckSemanticClass(u"Matter")})},
	                                    {DeleteVariable("matter"), happened})}));
	read(u"What is wrong", {CheckSemanticClass(u"Wrongness"), CheckNot(isOfSomebody)}, u"Incorrect");
	// "A light blue dress".
	const CCondition isLight = {CheckSlot(u"Quality"), IsAny({u"Lightness", u"LightPlace"})};
	AddAnalysisRule(
		english, u"Light colours",
		FirstOf({Production({CheckChild("light", isLight),
	                         CheckChild("color", {CheckSlot(u"Quality"), CheckSemanticClass(u"Blue")})},
	                        {DeleteVariable("light"), ModifyVariable("color", SetSemanticClass(u"PaleBlue"))}),
	             Production({CheckChild("light", isLight), HasRole(u"Quality", CheckSemanticClass(u"Colour"))},
	                        ModifyVariable("light", SetSemanticClass(u"Brightness")))}));
	read(u"Raining hard",
	     {CheckSemanticClass(u"HardAtWork"), IsBelow(IsAny({u"Precipitating", u"Blowing", u"DoingHarm"}))},
	     u"Strongly");
	read(u"Listening carefully", {CheckSemanticClass(u"Carefully"), IsBelow(IsAny({u"Perception", u"Mind"}))},
	     u"Attentively");
	// "I like tea best", but "she sings best".
	const auto readBest = [&](std::u16string name, const CCondition& use, std::u16string_view meaning) {
		AddAnalysisRule(english, std::move(name),
		                Production({CheckSemanticClass(u"DoneWell"), CheckSemanteme(u"Superlative"), use},
		                           {SetSemanticClass(meaning), Default({u"Degree"})}));
	};
	readBest(u"What one likes best", IsBelow(CheckSemanticClass(u"Emotion")), u"MostOfAll");
	readBest(u"What one does best", {}, u"BestOfAll");
	// "I love you very much", "I like tea better".
	const CCondition ofFeeling =
		IsBelow(IsAny({u"Emotion", u"Wanting", u"ChangeOfMood", u"Aching", u"MissingSomebody", u"Needing"}));
	read(u"Loving very much", {CheckSemanticClass(u"Very much"), ofFeeling}, u"FeltStrongly");
	AddAnalysisRule(english, u"What one likes better",
	                Production({CheckSemanticClass(u"DoneWell"), CheckSemanteme(u"Comparative"),
	                            IsBelow(CheckSemanticClass(u"Emotion"))},
	                           {SetSemanticClass(u"LikedMore"), Default({u"Degree"})}));
	read(u"Sit still!",
	     {CheckSemanticClass(u"still/Still"),
	      IsBelow({CheckSemanteme(u"Command"), CheckSemanticClass(u"BeingPresent")})},
	     u"Calmly");
	read(u"Since last summer",
	     {CheckSemanticClass(u"Last"), CheckSlot(u"Quality"),
	      IsBelow({CheckSemanticClass(u"Period"), CheckGrammeme(u"Undetermined")})},
	     u"Pastness");
	AddAnalysisRule(english, u"So glad to do it", // not in order to do it
	                GiveRole(IsAny({u"happy/Happy", u"glad/Glad"}), CheckNot(HasTense()), u"ForPurpose", u"Content"));
	read(u"Happy to do it", // «рад помочь»
	     {CheckSemanticClass(u"happy/Happy"), HasRole(u"Content", CheckNot(HasTense()))}, u"Glad");
	const CCondition isAwake = CheckSemanticClass(u"BeingAwake"); // and doesn't sleep
	AddAnalysisRule(english, u"Who is awake",
	                FirstOf({Production({isAwake, CheckSemanteme(u"Negative")},
	                                    {SetSemanticClass(u"Sleeping"), Default({u"Polarity"})}),
	                         Production(isAwake, {SetSemanticClass(u"Sleeping"), SetSemanteme(u"Negative")})}));
	AddAnalysisRule(english, u"What isn't decided yet", // "hasn't decided what to wear yet"
	                Production({CheckSemanteme(u"Negative"),
	                            CheckChild("deed", {CheckSlot(u"Content"), CheckSemanteme(u"Question"),
	                                                CheckChild("yet", CheckSemanticClass(u"yet/Still"))})},
	                           AttachChild("yet", SetSlot(u"Manner"))));
	read(u"Nothing ever happens",
	     {CheckSemanticClass(u"Ever"),
	      IsBelow({CheckNot(CheckSemanteme(u"Question")),
	               CheckOr({CheckSemanteme(u"Negative"), HasRole(u"Agent", IsAny({u"Nobody", u"Nothing"}))})})},
	     u"Never");
	// "Has he come yet?"
	AddAnalysisRule(english, u"Yet in a question",
	                Production({CheckSemanteme(u"Question"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckChild("yet", CheckSemanticClass(u"yet/Still"))},
	                           ModifyVariable("yet", SetSemanticClass(u"already/Already"))));
	// "I just washed the floor".
	read(u"What was just done",
	     {CheckSemanticClass(u"just/Simply"),
	      IsBelow({CheckGrammeme(u"Verb"), CheckSemanteme(u"Past"), CheckNot(CheckSemanteme(u"Negative")),
	               CheckNot(CheckSemanticClass(u"State"))})},
	     u"Just now");
}

void CSenses::ReadTimeTaken() const
{
	// "It takes me an hour to get there": I need an hour.
	const CCondition isIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")},
					 isSpan = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Throughout")}),
	                           CheckSemanticClass(u"Period")},
					 isSomebody = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Addressee")}),
	                               CheckGrammeme(u"Personal")},
					 isDeed = {CheckSlot(u"ForPurpose"), CheckChild("doer", CheckSlot(u"Agent"))};
	const CCondition takesSomething = IsAny({u"TakingTime", u"TakingSomebodyThere", u"TakingThere", u"Taking"});
	const CCondition takes = {takesSomething, CheckChild("deed", isDeed), CheckChild("it", isIt)};
	const CCondition takesTime = {takes, CheckChild("time", isSpan)};
	const CAction nameAgain = NameAgain(),
				  forSomebody = {ModifyVariable("who", SetSlot(u"Agent")), ModifyVariable("deed", nameAgain)};
	const CAction needsHowMuch = {
		SetSemanticClass(u"Needing"), DeleteVariable("it"), DeleteVariable("how"),
		NewChild(SetSemanticClass(u"Time"), {SetSlot(u"Object"), SetSemanteme(u"Singular"), AskHowMany()})};
	const CAction ask = {needsHowMuch, DeleteVariable("doer")};
	const CCondition asksHowLong = {takes, CheckChild("how", CheckSemanticClass(u"HowLongAsked"))};
	AddAnalysisRule(english, u"How long it takes to do so", // «сколько времени нужно, чтобы …?»
	                FirstOf({Production({asksHowLong, CheckChild("who", isSomebody)}, {ask, forSomebody}),
	                         Production(asksHowLong, ask)}));
	AddAnalysisRule(english, u"How long it takes", // «сколько времени нужно?»
	                Production({takesSomething, CheckNot(HasRole(u"ForPurpose")), CheckNot(HasRole(u"Object")),
	                            CheckChild("it", isIt), CheckChild("how", CheckSemanticClass(u"HowLongAsked"))},
	                           needsHowMuch));
	const CAction need = {SetSemanticClass(u"Needing"), DeleteVariable("it"), DeleteVariable("doer"),
	                      ModifyVariable("time", SetSlot(u"Object"))};
	AddAnalysisRule(english, u"What takes time",
	                FirstOf({Production({takesTime, CheckChild("who", isSomebody)}, {need, forSomebody}),
	                         Production(takesTime, need)}));
	// "How did you get here?", "get there".
	for (const auto& [spot, aim] : TPairs{{u"Here", u"ToHere"}, {u"There", u"ToThere"}})
		AddAnalysisRule(english, u"Getting " + std::u16string(aim),
		                Production({CheckSemanticClass(u"Getting"), CheckNot(HasRole(u"Object")),
		                            CheckChild("spot", {CheckSlot(u"Inside"), CheckSemanticClass(spot)})},
		                           {SetSemanticClass(u"GettingThere"),
		                            ModifyVariable("spot", {SetSlot(u"Aim"), SetSemanticClass(aim)})}));
	AddAnalysisRule(english, u"What a day it was", // "it was a good day"
	                GiveRole({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
	                          HasRole(u"Agent", {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")})},
	                         {CheckSemanticClass(u"Period"), HasRole(u"Quality")}, u"Throughout", u"Identity"));
	read(u"What happened at night", // "I slept badly last night"
	     {CheckSemanticClass(u"Last night"),
	      IsBelow(IsAny({u"Sleeping", u"Napping", u"Precipitating", u"SeeingInDreams"}))},
	     u"DuringLastNight");
}

// "Went outside": not while being there.
void CSenses::ReadWaysThere() const
{
	const CCondition leadsSomewhere = {IsAny({u"Conveyance", u"Going", u"Coming", u"Running", u"DrivingThere",
	                                          u"Flying", u"Relocation", u"move/Movement"}),
	                                   CheckNot(CheckSemanticClass(u"LeavingBehind"))}; // "leave your bag here"
	for (const auto& [spot, aim] : TPairs{{u"Here", u"ToHere"},
	                                      {u"There", u"ToThere"},
	                                      {u"OutOfDoors", u"ToOutside"},
	                                      {u"Within", u"ToInside"},
	                                      {u"Upstairs", u"ToUpstairs"},
	                                      {u"Downstairs", u"ToDownstairs"},
	                                      {u"Somewhere", u"ToSomewhere"},
	                                      {u"Elsewhere", u"ToElsewhere"},
	                                      {u"Anywhere", u"ToAnywhere"},
	                                      {u"Nowhere", u"ToNowhere"},
	                                      {u"Abroad", u"ToAbroad"}})
		AddAnalysisRule(english, u"Going " + std::u16string(aim),
		                Production({CheckSlot(u"Inside"), CheckSemanticClass(spot), IsBelow(leadsSomewhere)},
		                           {SetSlot(u"Aim"), SetSemanticClass(aim)}));
	AddAnalysisRule(english, u"Driving somewhere", // «ездит на работу на машине»
	                Production({CheckSemanticClass(u"drive/DrivingThere"), HasRole(u"Aim"),
	                            CheckNot(CheckSemanteme(u"Command")), CheckNot(HasRole(u"Manner"))},
	                           NewChild(SetSemanticClass(u"By car"), SetSlot(u"Manner"))));
	read(u"Walking somewhere", {CheckSemanticClass(u"Walking"), HasRole(u"Aim")}, u"WalkingThere");
	read(u"Walking in the park",
	     {CheckSemanticClass(u"Walking"), CheckNot(HasRole(u"Aim")), CheckNot(HasRole(u"Origin")),
	      HasRole(u"Inside", CheckSemanticClass(u"Place"))},
	     u"Strolling");
	AddAnalysisRule(english, u"Coming back",
	                Production({IsAny({u"Coming", u"Going"}), CheckChild("back", CheckSemanticClass(u"ToBehind"))},
	                           {SetSemanticClass(u"GoingBack"), DeleteVariable("back")}));
	// "Forgot it on the bus", but "goes on the bus".
	AddAnalysisRule(english, u"On a bus",
	                GiveRole(CheckNot(CheckSemanticClass(u"Movement")), IsAny({u"Bus", u"Train", u"Plane", u"Tram"}),
	                         u"Surface", u"Inside"));
	AddAnalysisRule(english, u"What isn't far from here",
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative"),
	                            CheckChild("place", CheckSlot(u"FarFrom"))},
	                           {Default({u"Polarity"}), ModifyVariable("place", SetSlot(u"NotFarFrom"))}));
	// "Arrived in London", "arrived at the airport", "left for Paris".
	for (const std::u16string_view place : {u"Inside", u"Nearness"})
		AddAnalysisRule(english, u"Arriving, not " + std::u16string(place),
		                GiveRole(CheckSemanticClass(u"Arriving"), CheckSemanticClass(u"Place"), place, u"Aim"));
	AddAnalysisRule(english, u"Leaving for a place",
	                GiveRole(CheckSemanticClass(u"Leaving"), IsAny({u"Place", u"Event"}), u"Purpose", u"Aim"));
}

// "The soup tastes good": it is tasty.
void CSenses::ReadTastes() const
{
	AddAnalysisRule(
		english, u"What tastes good",
		Production({CheckSlot(u"Quality"), CheckSemanticClass(u"Good"), IsBelow(CheckSemanticClass(u"TastingSomehow"))},
	               SetSemanticClass(u"Delicious")));
	AddAnalysisRule(
		english, u"How something tastes",
		Production({IsAny({u"TastingSomehow", u"FeelingSomehow"}),
	                CheckChild("what", {CheckSlot(u"Agent"), CheckNot(isSomebody())}),
	                CheckChild("taste", CheckSlot(u"Quality"))},
	               ReplaceCurrentConstituent("taste", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
	                                                   CopySemanticCategory(This, u"Polarity"),
	                                                   CopySemanticCategory(This, u"Intention"),
	                                                   AttachChild("what", SetSlot(u"Bearer"))})));
}

void CSenses::ReadLanguages() const
{
	// "Say it in French".
	for (const std::u16string language :
	     {u"English", u"Russian", u"French", u"German", u"Spanish", u"Italian", u"Chinese", u"Japanese"})
		AddAnalysisRule(
			english, u"Saying in " + language,
			FirstOf({Production({CheckSemanticClass(language + u"Language"), CheckSlot(u"Inside")},
		                        {SetSemanticClass(u"In " + language), SetSlot(u"Manner")}),
		             Production(
						 {CheckSemanticClass(u"SpeakingLanguage"), // "speaks French"
		                  CheckChild("language", {CheckSlot(u"Object"), CheckSemanticClass(language + u"Language")})},
						 {SetSemanticClass(u"Talking"),
		                  ModifyVariable("language", {SetSemanticClass(u"In " + language), SetSlot(u"Manner")})})}));
	// "English books", but "an English teacher".
	const CCondition isTaught = IsBelow(IsAny({u"Being", u"Lesson", u"Course", u"Exam", u"Word", u"Dictionary"}));
	AddAnalysisRule(
		english, u"What is English",
		Production({CheckSurfaceSlot(u"Modifier"), CheckSemanticClass(u"EnglishLanguage"), CheckNot(isTaught)},
	               {SetSemanticClass(u"English"), SetSlot(u"Quality"), Default({u"Number"})}));
}

void CSenses::ReadAches() const
{
	// "I have a sore throat".
	AddAnalysisRule(english, u"Having a sore throat",
	                Production({CheckSemanticClass(u"Having"), CheckChild("who", CheckSlot(u"Agent")),
	                            CheckChild("part", {CheckSlot(u"Object"), CheckSemanticClass(u"BodyPart"),
	                                                CheckChild("sore", CheckSemanticClass(u"Sore"))})},
	                           {SetSemanticClass(u"Aching"), DeleteVariable("sore"),
	                            ModifyVariable("part", {SetSlot(u"Agent"), Default({u"Definiteness"}),
	                                                    AttachChild("who", SetSlot(u"Possessor"))})}));
	// "I have a headache": my head aches.
	for (const auto& [ache, part] :
	     TPairs{{u"Headache", u"Head"}, {u"Toothache", u"Tooth"}, {u"Stomachache", u"Stomach"}})
		AddAnalysisRule(
			english, u"Having a " + std::u16string(ache),
			Production({CheckSemanticClass(u"Having"), CheckChild("who", CheckSlot(u"Agent")),
		                CheckChild("ache", {CheckSlot(u"Object"), CheckSemanticClass(ache),
		                                    CheckChild("bad", CheckSlot(u"Quality"), TPresence::Optional)})},
		               {SetSemanticClass(u"Aching"),
		                AttachChild("bad", {SetSlot(u"Manner"), SetSemanticClass(u"Strongly")}),
		                ModifyVariable("ache", {SetSemanticClass(part), SetSlot(u"Agent"), Default({u"Definiteness"}),
		                                        AttachChild("who", SetSlot(u"Possessor"))})}));
}

// "What are you looking for?", "who are you talking about?": the verb alone would look at it, and talk to him.
void CSenses::ReadPrepositionsLeftBehind() const
{
	read(u"What one looks for", {CheckSemanticClass(u"Looking"), CheckGrammeme(u"StrandedFor")}, u"Searching");
	AddAnalysisRule(
		english, u"Who one talks about",
		GiveRole({CheckSemanticClass(u"Talking"), CheckGrammeme(u"StrandedAbout")}, {}, u"Object", u"Topic"));
	AddAnalysisRule(english, u"What one pays for",
	                Production({IsAny({u"Paying", u"PayingSomebody"}), CheckGrammeme(u"StrandedFor"),
	                            CheckChild("goods", CheckSemanticClass(u"What"))},
	                           {SetSemanticClass(u"PayingFor"), ModifyVariable("goods", SetSlot(u"Object"))}));
}

// What has happened tells how things are now.
void CSenses::ReadPerfects() const
{
	// "She has just left", but "she just left".
	AddAnalysisRule(english, u"What has just happened",
	                Production({CheckGrammeme(u"WithHave"), CheckGrammeme(u"PresentAuxiliary"),
	                            CheckChild("just", IsAny({u"just/Simply", u"just/Merely"}))},
	                           ModifyVariable("just", {SetSemanticClass(u"Just now"), SetSlot(u"Time")})));
	read(u"What just isn't so", CheckSemanticClass(u"SimplyNot"), u"Simply"); // "I just don't know"
	// "He has gone": he isn't here.
	read(u"Who has gone",
	     {CheckSemanticClass(u"Going"), CheckGrammeme(u"WithHave"),
	      CheckNot(HasRole(u"Manner", CheckSemanticClass(u"Never"))),
	      CheckNot(HasRole(u"Manner", CheckSemanticClass(u"Ever"))), CheckNot(CheckSemanteme(u"Negative"))},
	     u"Leaving");
}

// Others ask otherwise: «какого цвета ваша машина?», «откуда ты знаешь?»
void CSenses::ReadQuestions() const
{
	// "What colour is your car?", "what size are your shoes?": what it has.
	const CCondition isProperty = {IsAny({u"Color", u"Measure"}), HasRole(u"Reference", CheckSemanticClass(u"Choice"))};
	AddAnalysisRule(english, u"What colour something has",
	                Production({CheckSemanticClass(u"Existence"), CheckChild("colour", isProperty),
	                            CheckChild("thing", {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Identity")}),
	                                                 CheckNot(isProperty)})},
	                           {SetSemanticClass(u"Having"), ModifyVariable("thing", SetSlot(u"Agent")),
	                            ModifyVariable("colour", SetSlot(u"Object"))}));
	AddAnalysisRule(
		english, u"What somebody taught one how to do", // «научила меня готовить»
		Production({CheckSemanticClass(u"Teaching"), CheckChild("whom", CheckSlot(u"Addressee")),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckNot(HasTense()),
	                                    CheckChild("how", CheckSemanticClass(u"how/How"))})},
	               {ModifyVariable("whom", SetSlot(u"Object")),
	                ModifyVariable("deed", {Default({u"Intention"}), DeleteVariable("how"), NameAgain("whom")})}));
	AddAnalysisRule(english, u"How somebody knows", // «откуда ты знаешь?»
	                Production({CheckSemanticClass(u"Knowing"), CheckNot(HasRole(u"Origin")),
	                            CheckChild("how", CheckSemanticClass(u"how/How"))},
	                           ModifyVariable("how", {SetSemanticClass(u"Whence"), SetSlot(u"Origin")})));
	// "Whose idea was it?"
	AddAnalysisRule(
		english, u"Whose it was",
		Production(
			{CheckSemanticClass(u"Existence"), CheckSemanteme(u"Past"),
	         CheckChild("asked", {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"), CheckGrammeme(u"WithQuestionWord")}),
	         CheckChild("it", {CheckSlot(u"Identity"), CheckGrammeme(u"Pronoun")})},
			{ModifyVariable("asked", SetSlot(u"Identity")), ModifyVariable("it", SetSlot(u"Agent"))}));
	// "How was your weekend?"
	AddAnalysisRule(
		english, u"How an event was",
		Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Past"),
	                HasRole(u"Manner", CheckSemanticClass(u"How")), HasRole(u"Agent", IsAny({u"Event", u"Period"}))},
	               SetSemanticClass(u"PassingWell")));
	// "What do you think of it?", but "I think of it".
	const CCondition isAsked = {CheckSemanticClass(u"What"), CheckNot(CheckSlot(u"Object"))};
	AddAnalysisRule(english, u"What one thinks of something",
	                Production({CheckSemanticClass(u"Pondering"), CheckChild("opinion", isAsked),
	                            CheckChild("topic", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"Thinking"), ModifyVariable("topic", SetSlot(u"Topic")),
	                            ModifyVariable("opinion", SetSlot(u"Object"))}));
}

// "Come with me", "remember to lock the door": what others tell somebody to do with another verb.
void CSenses::ReadRequests() const
{
	AddSense(english, u"Asking whether somebody will do it", // "close the door, will you?"
	         {CheckSemanticClass(u"IsItNot"), IsBelow(HasRole(u"Content", CheckSemanteme(u"Command")))}, u"Okay");
	AddAnalysisRule(english, u"Saying it again", // «повтори это»
	                Production({CheckSemanticClass(u"say/Saying"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckNot(HasRole(u"Manner", CheckSemanticClass(u"Never"))),
	                            HasRole(u"Object", CheckOr({CheckSemanticClass(u"Shown"), CheckGrammeme(u"Personal")})),
	                            CheckChild("again", CheckSemanticClass(u"Again"))},
	                           {SetSemanticClass(u"SayingAgain"), DeleteVariable("again")}));
	AddAnalysisRule(
		english, u"Come with me",
		Production({CheckSemanticClass(u"Coming"), CheckSemanteme(u"Command"), HasRole(u"Company", SpeaksOrListens())},
	               SetSemanticClass(u"Going")));
	// "Remember to lock the door": don't forget it.
	AddAnalysisRule(
		english, u"What shall be remembered",
		Production(
			{CheckSemanticClass(u"Remembering"), CheckSemanteme(u"Command"),
	         CheckChild("deed", {CheckOr({CheckSlot(u"Content"), CheckSlot(u"ForPurpose")}), CheckNot(HasTense())})},
			{SetSemanticClass(u"Forgetting"), SetSemanteme(u"Negative"), ModifyVariable("deed", SetSlot(u"Content"))}));
}

// What things are like, and what becomes of them.
void CSenses::ReadStatesOfThings() const
{
	// "Your room is a mess": «в твоей комнате беспорядок».
	AddAnalysisRule(
		english, u"What a mess it is there",
		Production({CheckSemanticClass(u"Existence"),
	                CheckChild("place", {CheckSlot(u"Agent"), CheckSemanticClass(u"Place")}),
	                CheckChild("mess", {CheckSlot(u"Identity"), CheckSemanticClass(u"Mess")})},
	               {ModifyVariable("place", SetSlot(u"Inside")), ModifyVariable("mess", SetSlot(u"Agent"))}));
	// "Things have changed": «всё изменилось».
	const CCondition areUnspecified = {CheckSemanticClass(u"thing/Thing"), CheckSemanteme(u"Plural"),
	                                   ShowsOnly(u"Undetermined"), CheckNot(CheckChild(NoVariable)),
	                                   IsBelow(IsAny({u"GettingDifferent", u"Becoming", u"Different"}))};
	AddAnalysisRule(english, u"How things change",
	                Production({areUnspecified, CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")})},
	                           {SetSemanticClass(u"Everything"), Default({u"Number"})}));
	AddAnalysisRule(english, u"Everything is different", // «всё будет по-другому»
	                Production({CheckSemanticClass(u"Different"),
	                            CheckChild("all", {CheckSlot(u"Bearer"), CheckSemanticClass(u"Everything")})},
	                           {SetSemanticClass(u"be/Existence"), ModifyVariable("all", SetSlot(u"Agent")),
	                            NewChild(SetSemanticClass(u"Differently"), SetSlot(u"Manner"))}));
	read(u"A cold", {CheckSemanticClass(u"ColdWeather"), CheckSlot(u"Object"), CheckSemanteme(u"Indefinite")},
	     u"HeadCold");
	AddAnalysisRule(english, u"What is open, and no shop", // "the windows were open"
	                Production({CheckSemanticClass(u"BeingOpenForBusiness"),
	                            CheckChild("what", {CheckSlot(u"Agent"), CheckNot(CheckSemanticClass(u"Place")),
	                                                CheckNot(CheckSemanticClass(u"Edifice"))})},
	                           {SetSemanticClass(u"open/Open"), ModifyVariable("what", SetSlot(u"Bearer"))}));
	// "It's getting late", "the days are getting longer".
	AddAnalysisRule(
		english, u"What gets late",
		Production({CheckSemanticClass(u"GettingThere"), CheckNot(HasRole(u"Aim")),
	                CheckChild("it", CheckSlot(u"Agent")), CheckChild("late", CheckSemanticClass(u"late/Late"))},
	               {SetSemanticClass(u"Becoming"), DeleteVariable("it"),
	                ModifyVariable("late", {SetSemanticClass(u"Lateness"), SetSlot(u"Quality")})}));
	AddAnalysisRule(
		english, u"What gets longer",
		Production(
			{CheckSemanticClass(u"GettingThere"), CheckNot(HasRole(u"Aim")),
	         CheckChild("long", {CheckSemanticClass(u"For a long time"), CheckSemanteme(u"Comparative")})},
			{SetSemanticClass(u"Becoming"), ModifyVariable("long", {SetSemanticClass(u"long/Long"), SetSlot(u"Quality"),
	                                                                SetSemanteme(u"Comparative")})}));
	read(u"What is on that day", {CheckSemanticClass(u"BeingOn"), HasRole(u"Time")},
	     u"Existence"); // "on the tenth of May"
	AddAnalysisRule(english, u"Filling with something",
	                GiveRole(CheckSemanticClass(u"Filling"), {}, u"Company", u"Instrument"));
	AddAnalysisRule(english, u"What is over has ended", // "we are out of milk"
	                Production({IsAny({u"LastingOver", u"RunningOutOf", u"BeingOutOfOrder"}),
	                            CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Ongoing"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Past")}));
	// "The door won't open": it doesn't, whatever one tries.
	AddAnalysisRule(english, u"What won't open",
	                Production({IsAny({u"GettingOpen", u"GettingClosed", u"StartingUp"}), CheckSemanteme(u"Future"),
	                            CheckSemanteme(u"Negative"),
	                            CheckNot(HasRole(u"Time", CheckNot(IsAny({u"This morning", u"Today", u"Now"})))),
	                            HasRole(u"Agent", CheckSemanticClass(u"Thing"))},
	                           {Default({u"Tense"}), SetSemanteme(u"Present")}));
}

// What somebody is: well, a doctor, old enough, married.
void CSenses::ReadStatesOfPeople() const
{
	read(u"Who is well",
	     {CheckSemanticClass(u"be/Existence"), HasRole(u"Agent", isSomebody()),
	      HasRole(u"Manner", CheckSemanticClass(u"DoneWell"))},
	     u"FeelingSomehow");
	// "She is a doctor", but "Doctor Brown".
	read(u"Who heals",
	     {CheckSemanticClass(u"doctor/Doctor"), CheckNot(CheckSlot(u"Title")), CheckNot(HasRole(u"Title")),
	      CheckOr({CheckSemanteme(u"Definite"), CheckSemanteme(u"Indefinite"), CheckSemanteme(u"Plural"),
	               HasRole(u"Possessor")})},
	     u"Physician");
	AddAnalysisRule(english, u"Old enough",
	                Production({CheckSemanticClass(u"Old"), HasRole(u"Bearer", CheckNot(IsAny({u"Thing", u"Place"}))),
	                            CheckChild(NoVariable, CheckSemanticClass(u"Enough"))},
	                           SetSemanticClass(u"Adultness")));
	// "Looks like his father": he is similar to him.
	AddAnalysisRule(english, u"Looking like somebody",
	                Production({CheckSemanticClass(u"LookingLike"), CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Similar"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	// "He is the best student in the class": it isn't he who is there.
	AddAnalysisRule(english, u"What somebody is somewhere",
	                Production({CheckSemanticClass(u"Existence"), CheckChild("place", CheckSlot(u"Inside")),
	                            CheckChild("identity", {CheckSlot(u"Identity"), CheckGrammeme(u"Noun"),
	                                                    CheckNot(HasRole(u"Inside"))})},
	                           ModifyVariable("identity", AttachChild("place", SetSlot(u"Inside")))));
	// "He is married", but "he was married to her by the priest".
	AddAnalysisRule(english, u"Being married",
	                Production({CheckSemanticClass(u"Marrying"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckChild("who", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"Married"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	// "He is drunk" doesn't mean that anybody drinks him.
	AddAnalysisRule(english, u"Being drunk",
	                Production({CheckSemanticClass(u"Drinking"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckChild("who", {CheckSlot(u"Object"), isSomebody()})},
	                           {SetSemanticClass(u"Drunkness"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	AddAnalysisRule(english, u"Being single", // «не женат», «не замужем»
	                Production({CheckSemanticClass(u"Unmarried"), HasRole(u"Bearer")},
	                           {SetSemanticClass(u"Married"), SetSemanteme(u"Negative")}));
}

// "Can hear" is «слышит», and "knows how to cook" is «умеет готовить».
void CSenses::ReadAbilities() const
{
	// "Can't stand the noise", "I can hear you", but "I can see you tomorrow".
	const CCondition isAgain = {CheckSlot(u"Agent"), CheckController("who")};
	const auto doIt = [&](const CCondition& isAble, std::u16string_view deed, const CAction& action) {
		return Production(
			{IsAny({u"can/Ability", u"can't/Ability"}), isAble, CheckNot(CheckSemanteme(u"Supposed")),
		     CheckNot(HasRole(u"Time")), CheckChild("who", CheckSlot(u"Agent")),
		     CheckChild("deed", {CheckSlot(u"Content"), CheckSemanticClass(deed), CheckNot(HasRole(u"Time")),
		                         CheckChild("again", isAgain)})},
			ReplaceCurrentConstituent("deed", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
		                                       CopySemanticCategory(This, u"Intention"), DeleteVariable("again"),
		                                       AttachChild("who", SetSlot(u"Agent")), action}));
	};
	const CCondition isPolite = {CheckSemanteme(u"Question"), HasRole(u"Agent", CheckSemanticClass(u"Speaker"))},
					 isDenied = CheckSemanteme(u"Negative");
	const CAction deny = SetSemanteme(u"Negative");
	AddAnalysisRule(english, u"What somebody can't stand, and can hear",
	                FirstOf({doIt(isDenied, u"Bearing", {SetSemanticClass(u"StandingNoMore"), deny}),
	                         doIt(isDenied, u"Hearing", deny), doIt(isDenied, u"Seeing", deny),
	                         doIt(CheckNot(isPolite), u"Hearing", {})}));
	// "Knows how to cook", but "knows how to open the window".
	const CCondition skills =
		IsAny({u"Swimming", u"Cooking", u"Dancing", u"Singing", u"Sewing", u"Knitting", u"Riding", u"DrivingThere",
	           u"Playing", u"PlayingInstrument", u"Reading", u"Writing", u"SkatingOnIce", u"SkiingOnSnow"});
	AddAnalysisRule(
		english, u"What somebody knows how to do",
		Production({CheckSemanticClass(u"Knowing"), CheckChild("who", CheckSlot(u"Agent")),
	                CheckChild("deed", {CheckSlot(u"Content"), skills, CheckNot(HasTense()),
	                                    CheckChild("how", CheckSemanticClass(u"how/How"))})},
	               {SetSemanticClass(u"can/Ability"),
	                ModifyVariable("deed", {Default({u"Intention"}), DeleteVariable("how"), NameAgain()})}));
}

// "Thank you for your help", "see you on Monday" are no commands.
void CSenses::ReadThanks() const
{
	const auto tellOfUs = [&](std::u16string_view deed, const CAction& action) {
		AddAnalysisRule(
			english, u"No command, but " + std::u16string(deed),
			Production({CheckSemanticClass(deed), CheckSemanteme(u"Command"),
		                HasRole(u"Object", CheckSemanticClass(u"Listener")),
		                CheckChild("doer", {CheckSlot(u"Agent"), CheckSemanticClass(u"Listener")})},
		               {Default({u"Intention"}), action,
		                ModifyVariable("doer", {SetSemanticClass(u"I/Speaker"), SetSemanteme(u"Singular")})}));
	};
	tellOfUs(u"Thanking", SetSemanteme(u"Present"));
	AddAnalysisRule(english, u"What evening somebody is thanked for", // it didn't take that long
	                GiveRole(CheckSemanticClass(u"Thanking"), CheckGrammeme(u"For"), u"Throughout", u"Purpose"));
	AddAnalysisRule(english, u"What somebody is thanked for was then", // "thank you for your help yesterday"
	                Production({CheckSemanticClass(u"Thanking"), CheckChild("time", CheckSlot(u"Time")),
	                            CheckChild("deed", {CheckSlot(u"Purpose"), CheckGrammeme(u"Noun")})},
	                           ModifyVariable("deed", AttachChild("time"))));
	tellOfUs(u"Seeing", SetSemanteme(u"Future"));
}

// "Anymore" denies by itself: «больше не».
void CSenses::ReadWhatIsNoLonger() const
{
	AddAnalysisRule(
		english, u"Not able any longer", // "I can't work anymore"
		Production({CheckSemanticClass(u"Ability"), CheckSemanteme(u"Negative"),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("longer", CheckSemanticClass(u"NoLonger"))})},
	               AttachChild("longer", SetSlot(u"Manner"))));
	AddAnalysisRule(english, u"Not anymore", // which is no longer, but "don't call me anymore" forbids it
	                Production({CheckSemanteme(u"Negative"), CheckNot(CheckSemanteme(u"Command")),
	                            CheckChild(NoVariable, CheckSemanticClass(u"NoLonger"))},
	                           Default({u"Polarity"})));
}

// "I hope he comes": it is still to come.
void CSenses::ReadHopes() const
{
	AddAnalysisRule(english, u"What is hoped for",
	                Production({CheckSlot(u"Content"), CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Ongoing")),
	                            CheckGrammeme(u"Verb"), IsBelow(CheckSemanticClass(u"Hoping")),
	                            CheckNot({CheckSemanticClass(u"State"), CheckNot(HasRole(u"Time"))})},
	                           {Default({u"Tense"}), SetSemanteme(u"Future")}));
}

} // namespace

void English::AddChoiceOfSenses(CLanguage& english)
{
	addKindsOfThings(english);
	addUseOfUnknownThings(english);
	addUnseenPast(english);
	const CSenses senses(english);
	senses.ReadNouns();
	senses.ReadByWhoDoesIt();
	senses.ReadDeedsToPeople();
	senses.ReadFixedDeeds();
	senses.ReadDeedsWithThings();
	senses.ReadWishes();
	senses.ReadDeedsWithoutThings();
	senses.ReadQualities();
	senses.ReadTimeTaken();
	senses.ReadWaysThere();
	senses.ReadTastes();
	senses.ReadLanguages();
	senses.ReadAches();
	senses.ReadPrepositionsLeftBehind();
	senses.ReadPerfects();
	senses.ReadQuestions();
	senses.ReadRequests();
	senses.ReadStatesOfThings();
	senses.ReadStatesOfPeople();
	senses.ReadAbilities();
	senses.ReadThanks();
	senses.ReadWhatIsNoLonger();
	senses.ReadHopes();
}
