/*
 * Looks through a written dictionary for grammar that can never be used and tells each fault in a
 * sentence. FindFaults runs the checks in a fixed order, because the early ones gather what later
 * ones ask: collectLevels fills levels, and checkWords pairs the meanings of each lexeme with the
 * paradigms that accept them and fills words, formUses and lexemesWithInnerSlot. The checks of
 * forms, slots, sentences and phrase templates then search these lists. Faults go through refuse,
 * which keeps one for each cause, and checking goes on after a fault.
 */
#include "dictionary_writer/GrammarCheck.h"

#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/expressions/CollocationItemTemplate.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/words/SemanticClass.h"

namespace DictionaryWriter {

namespace {

class CGrammarCheck {
public:
	explicit CGrammarCheck(const CSemanticDictionary& dictionary) : dictionary(dictionary), header(dictionary.Header())
	{
	}

	// Ends by moving the faults out of the object, hence the &&: it is meant for a temporary that
	// is used once.
	std::vector<std::string> FindFaults() &&
	{
		checkRoots();
		collectLevels();
		checkWords();
		checkForms();
		checkSlots();
		checkSentences();
		if (isForSynthesis())
			checkMeanings();
		for (const CConjunctionRule* rule : dictionary.ConjunctionRules())
			checkSeparators(*rule);
		checkEllipsisTemplates();
		for (const CCollocationItemTemplate* root : dictionary.CollocationItemTemplates())
			checkCollocationTemplate(*root);
		return std::move(faults);
	}

private:
	// A lexeme in one meaning, with all that it can be in one paradigm.
	struct CWord {
		const CLexeme* Lexeme;
		const CSemanticClass* Class;
		const CSyntParadigm* Paradigm;
		CGrammarValueSet Values;
	};
	// There is one for each form that some word has tried, made by tryForm.
	struct CFormUse {
		bool IsTaken = false;
		std::string Obstacle; // for the first word that couldn't take it
	};

	// This and the header are references, so the dictionary must outlive the check.
	const CSemanticDictionary& dictionary;
	const CMainHeader& header;
	// Holds a level once, even if several paradigms or classes share it.
	std::vector<const CSyntParadigmLevel*> levels;
	// The words of one lexeme stand together. Words that met an obstacle are here too.
	std::vector<CWord> words;
	std::map<const CSyntForm*, CFormUse> formUses;
	std::set<const CLexeme*> lexemesWithInnerSlot;
	std::set<std::string> causes;
	std::vector<std::string> faults;

	static std::string nameOf(const void* object) { return Utf8Str(GetDebugInfoOf(object).Name()); }
	static std::string describe(const CLexeme& lexeme, const CSemanticClass& meaning)
	{
		return "word " + Utf8Str(lexeme.GetLemma()) + " (" + nameOf(&meaning) + ")";
	}

	// Many words may suffer from one cause; the first speaks for them all.
	void refuse(const std::string& cause, const std::string& fault)
	{
		if (causes.insert(cause).second)
			faults.push_back(fault);
	}
	// The sentence is its own cause, so it is told once, however often a check comes upon it.
	void refuse(const std::string& fault) { refuse(fault, fault); }

	void checkRoots()
	{
		const std::array roots = {header.RootClass, header.GrammaticalRootClass, header.TargetRootClass};
		for (const std::int32_t root : roots) {
			// The three roots must differ and have no parent. Where two are equal, both turns give
			// the same sentence, and refuse keeps one.
			if (std::ranges::count(roots, root) > 1 || dictionary.GetClass(root)->GetParent() != nullptr)
				refuse("root class " + nameOf(dictionary.GetClass(root)) + " has no tree of its own");
		}
	}

	// Levels.

	void collectLevels()
	{
		using enum TGrammarCategoryKind;
		for (const CSyntParadigm* paradigm : dictionary.SyntParadigms()) {
			const std::string owner = "paradigm " + nameOf(paradigm);
			addLevels(paradigm->GetUniversalLevels(), {UniversalSyntactic}, "universal levels of " + owner);
			addLevels(paradigm->GetLexicalLevels(), {LexicalSyntactic, Idiomatic}, "lexical levels of " + owner);
		}
		for (const CSemanticClass* owner : dictionary.Classes()) {
			if (!owner->GetPrivateParadigmLevels().IsEmpty())
				addLevels(owner->GetPrivateParadigmLevels(), {LexicalSyntactic, Idiomatic},
				          "levels of class " + nameOf(owner));
		}
	}

	// Tells at most one fault for a level, the first that applies, but gathers the level even
	// then, so that its forms are checked as well. Only neighbours are compared for a repeated
	// category.
	void addLevels(const CObjectList<CSyntParadigmLevel>& list, CGrammarCategoryKinds kinds, const std::string& place)
	{
		TGrammarCategory previous = UndefinedGrammarCategory;
		for (const CSyntParadigmLevel* level : list) {
			const TGrammarCategory category = level->GetCategory();
			const auto hasCategory = [category](const CSyntParadigm* paradigm) {
				return paradigm->GetCategoryTable().HasCategory(category);
			};
			if (!kinds.Contains(CGrammarCategory::Get(level, category).GetKind()))
				refuse("level " + nameOf(level) + " has the wrong kind of category for the " + place);
			else if (category == previous)
				refuse("level " + nameOf(level) + " stands twice among the " + place);
			else if (!std::ranges::any_of(dictionary.SyntParadigms(), hasCategory))
				refuse("no paradigm has the category of level " + nameOf(level));
			previous = category;
			AddOnce(levels, level);
		}
	}

	// Words.

	void checkWords()
	{
		for (const CLexeme* lexeme : dictionary.Lexemes()) {
			// The words of this lexeme are the tail of the list from here on. The spans are made
			// only after checkWord has added them, because a growing vector may move its elements.
			const std::size_t first = words.size();
			for (const std::int32_t meaning : lexeme->GetLexicalVariants())
				checkWord(*lexeme, *dictionary.GetClass(meaning));
			for (const CWord& word : std::span(words).subspan(first)) {
				// Each pair comes in both orders, since checkCommonCategories looks for missing
				// levels in its second word only.
				for (const CWord& other : std::span(words).subspan(first))
					checkCommonCategories(word, other);
			}
		}
	}

	// An analysis begins with one model for all meanings of a word. Those that have no level for one of its categories
	// would drop out.
	void checkCommonCategories(const CWord& word, const CWord& other)
	{
		if (word.Paradigm != other.Paradigm)
			return;
		CArray<const CSyntParadigmLevel*> own, others;
		word.Paradigm->CollectLevels(*word.Class, own);
		word.Paradigm->CollectLevels(*other.Class, others);
		for (const CSyntParadigmLevel* level : own) {
			if (!std::ranges::count(others, level->GetCategory(), &CSyntParadigmLevel::GetCategory))
				refuse(describe(*word.Lexeme, *other.Class) + " lacks a level for the category of " + nameOf(level) +
				       ", which it has as " + nameOf(word.Class));
		}
	}

	void checkWord(const CLexeme& lexeme, const CSemanticClass& meaning)
	{
		bool hasModel = false;
		std::string obstacle;
		for (const CSyntParadigm* paradigm : dictionary.SyntParadigms()) {
			// The values start from the defaults of this paradigm's own table, and the tests below
			// hand the same set on, so their order matters. The first that fails drops the
			// paradigm for this meaning.
			CWord word = {&lexeme, &meaning, paradigm,
			              CGrammarValueSet::Create(paradigm->GetCategoryTable(), CGrammarValueSet::TValues::Defaults)};
			if (!paradigm->AcceptsLexeme(lexeme) ||
			    !paradigm->SelectGrammemesWithDefaults(lexeme.GetClassifyingGrammemes(), word.Values) ||
			    !paradigm->MatchesSyntForm(meaning.GetClassifyingGrammemes(), word.Values) ||
			    !CGrammarValueExpression::Filter(paradigm->GetExpression(), word.Values))
				continue;
			// One paradigm without an obstacle is enough. If there is none, the obstacle of the
			// last accepting paradigm is the one told.
			obstacle = tryLevels(word);
			hasModel = hasModel || obstacle.empty();
			// The word is kept even with an obstacle, so later checks still count it among those
			// that can fill a slot or stand for a template item.
			words.push_back(std::move(word));
		}
		// No model and no obstacle means that no paradigm passed the tests, since one that passed
		// without an obstacle would have set hasModel. In the other case the obstacle alone is the
		// cause, so further words that fail for the same reason stay silent.
		if (!hasModel && obstacle.empty())
			refuse(describe(lexeme, meaning) + " fits no paradigm");
		else if (!hasModel)
			refuse(obstacle, describe(lexeme, meaning) + " " + obstacle);
	}

	// Answers why some level has no form for the word; nothing if all have one.
	std::string tryLevels(const CWord& word)
	{
		CArray<const CSyntParadigmLevel*> own;
		word.Paradigm->CollectLevels(*word.Class, own);
		std::string obstacle;
		for (const CSyntParadigmLevel* level : own) {
			bool hasForm = false;
			// Each form is tried, even after one has fitted. That is why tryForm stands before
			// hasForm: the other way round, later forms would be skipped and checkForms would take
			// them for untried or unusable.
			for (const CSyntForm* form : *level)
				hasForm = tryForm(word, *form) || hasForm;
			// The first form speaks for its level, and the last level that fails speaks for the
			// word.
			if (!hasForm)
				obstacle = "can take no form of level " + nameOf(level) + ": " + findObstacle(word, *(*level)[0]);
		}
		return obstacle;
	}

	// Also keeps the record that checkForms reads: the obstacle of the first word that failed, and
	// whether some word succeeded. A later failure doesn't undo a success.
	bool tryForm(const CWord& word, const CSyntForm& form)
	{
		CFormUse& use = formUses[&form];
		const std::string obstacle = findObstacle(word, form);
		if (use.Obstacle.empty())
			use.Obstacle = obstacle;
		if (!obstacle.empty())
			return false;
		use.IsTaken = true;
		// checkSentences asks for a slot of this sort, and only forms that the word can take count
		// for it.
		for (const CSurfaceSlotInstance* instance : form.GetSurfaceSlots()) {
			if (instance->GetSlot().IsInner() && instance->GetSlot().IsOfInternalClass())
				lexemesWithInnerSlot.insert(word.Lexeme);
		}
		return true;
	}

	// Answers nothing if the form suits the word, which means that its condition holds for the
	// values and each run of neighbouring slots of one class has a slot that suits the word's
	// class.
	static std::string findObstacle(const CWord& word, const CSyntForm& form)
	{
		if (!CGrammarValueExpression::IsSatisfied(form.GetRequiredExpression(), word.Values))
			return "the condition of " + nameOf(&form) + " never holds in paradigm " + nameOf(word.Paradigm);
		const CObjectList<CSurfaceSlotInstance>& slots = form.GetSurfaceSlots();
		bool isRunServed = false; // of slots of one class, one is enough
		// Take slots of the classes A, A and B, of which only the second suits. The first is
		// passed over because the run goes on, the second closes the run with success, and the
		// third returns its own obstacle. A slot without a class is a run by itself.
		for (int i = 0; i < slots.Count(); ++i) {
			const CSurfaceSlot& slot = slots[i]->GetSlot();
			const std::string obstacle = findObstacle(*word.Class, form, i);
			isRunServed = isRunServed || obstacle.empty();
			if (slot.GetClass() != nullptr && i + 1 < slots.Count() &&
			    slots[i + 1]->GetSlot().GetClass() == slot.GetClass())
				continue;
			// Reads the flag and clears it for the next run. The obstacle told is that of the last
			// slot in the run.
			if (!std::exchange(isRunServed, false))
				return obstacle;
		}
		return {};
	}

	static std::string findObstacle(const CSemanticClass& owner, const CSyntForm& form, int place)
	{
		const CSurfaceSlotInstance& instance = *form.GetSurfaceSlots()[place];
		const CSurfaceSlot& slot = instance.GetSlot();
		if (slot.GetType() != TSurfaceSlotType::Grammar && owner.IsGrammatical())
			return "slot " + nameOf(&slot) + " is no grammar slot, and grammatical words have no others";
		// A semantic slot can be expressed directly or by a diathesis of the form. A diathesis
		// names surface slots by their place in the form, one bit each: the mask 5 covers places 0
		// and 2, as 5 >> 2 & 1 is 1, but not place 1.
		const auto isExpressed = [&](const CSemanticSlot* own) {
			return slot.GetDirectSemanticSlots().Contains(own->GetNumber()) ||
			       std::ranges::any_of(form.GetDiatheses(), [&](const CDiathesisRelation& relation) {
					   return relation.GetSemanticSlot() == own->GetNumber() &&
				              (relation.GetSurfaceSlots() >> place & 1) != 0;
				   });
		};
		// Such a slot is exempt from expressing a semantic slot of the owner, as are slots that
		// aren't lexical.
		const bool takesAnything = instance.IsEmergencySlot() && slot.GetSemanticSlots().empty();
		if (slot.GetType() != TSurfaceSlotType::Lexical || takesAnything ||
		    std::ranges::any_of(owner.GetSemanticSlots(), isExpressed))
			return {};
		return "slot " + nameOf(&slot) + " expresses no semantic slot that the word's class has";
	}

	// Forms and slots.

	void checkForms()
	{
		for (const CSyntParadigmLevel* level : levels) {
			for (const CSyntForm* form : *level) {
				if (form->GetGrammeme() == UndefinedGrammeme)
					refuse("a form of level " + nameOf(level) + " has no grammeme");
				// A form without an entry was tried by no word and is passed over here.
				if (const auto use = formUses.find(form); use != formUses.end() && !use->second.IsTaken)
					refuse("no word can take form " + nameOf(form) + ": " + use->second.Obstacle);
				for (const CSurfaceSlotInstance* instance : form->GetSurfaceSlots())
					checkInstance(*level, *instance);
			}
		}
	}

	// These tests don't exclude each other, so one instance can bring several faults.
	void checkInstance(const CSyntParadigmLevel& level, const CSurfaceSlotInstance& instance)
	{
		const CSurfaceSlot& slot = instance.GetSlot();
		const std::string name = "slot " + nameOf(&slot);
		if (slot.GetCategory() != level.GetCategory())
			refuse(name + " belongs to level " + nameOf(&CGrammarCategory::Get(&slot, slot.GetCategory())) +
			       " and can't stand in " + nameOf(&level) + " too");
		// Precise models look for all the slots of a class in one level.
		if (slot.GetClass() != nullptr && slot.GetClass()->GetCategory() != slot.GetCategory())
			refuse(name + " stands in another level than its class " + nameOf(slot.GetClass()));
		// A semantic slot may be listed in the slot itself or reach it by a diathesis; either
		// counts.
		const bool hasMeaning = !slot.GetSemanticSlots().empty() || hasDiathesis(slot);
		if (slot.GetType() == TSurfaceSlotType::Lexical && !hasMeaning && !instance.IsEmergencySlot())
			refuse(name + " has neither a semantic slot nor a required class");
		if (slot.GetType() != TSurfaceSlotType::Lexical && hasMeaning)
			refuse(name + " has a semantic slot but is not lexical");
		if (slot.GetType() == TSurfaceSlotType::Grammar &&
		    (instance.GetRequiredClass() == UndefinedClass || slot.GetFillerClass() == UndefinedClass))
			refuse("grammar " + name + " needs a required class wherever it stands, all from one tree of classes");
		// Searches the words of the whole dictionary, so checkWords must have run before.
		if (!std::ranges::any_of(words, [&](const CWord& word) { return canFill(word, instance); }))
			refuse("no word can fill " + name + " of level " + nameOf(&level));
	}

	bool hasDiathesis(const CSurfaceSlot& slot) const
	{
		return std::ranges::any_of(std::views::iota(0, dictionary.SemanticSlots().Count()),
		                           [&](int number) { return slot.GetDiathesisSemanticSlots().Contains(number); });
	}

	// Grammatical words are only looked for where their class is asked for.
	static bool canFill(const CWord& word, const CSurfaceSlotInstance& instance)
	{
		const std::int32_t required = instance.GetRequiredClass();
		// Only a derivate directly below the required class can replace it; descendants further
		// down don't count.
		const bool isDerived =
			word.Class->GetType() == CSemanticClass::TType::Derivate && word.Class->GetParentNumber() == required;
		const bool isCandidate = required == UndefinedClass ? !word.Class->IsGrammatical()
		                                                    : word.Class->GetNumber() == required || isDerived;
		return isCandidate && instance.CheckGrammarValueAndAgreementRule(word.Values);
	}

	void checkSlots()
	{
		// The default slot counts as placed from the start, so it needn't stand in a level.
		std::set<std::uint16_t> placed = {header.DefaultSurfaceSlot};
		for (const CSyntParadigmLevel* level : levels) {
			for (const CSyntForm* form : *level) {
				for (const CSurfaceSlotInstance* instance : form->GetSurfaceSlots())
					placed.insert(instance->GetSlotNumber());
			}
		}
		for (const CSurfaceSlot* slot : dictionary.SurfaceSlots()) {
			if (!placed.contains(slot->GetNumber()))
				refuse("slot " + nameOf(slot) + " belongs to no level of a paradigm or a class");
			// Slots of an internal class need no side.
			if (!slot->CanBeLeft() && !slot->CanBeRight() && !slot->IsOfInternalClass())
				refuse("slot " + nameOf(slot) + " can stand on neither side");
		}
	}

	// Whole sentences.

	void checkSentences()
	{
		for (const CBracketedConstruction* construction : dictionary.BracketedConstructions()) {
			if (!construction->IsMainSentence())
				continue;
			if (!lexemesWithInnerSlot.contains(dictionary.GetLexeme(construction->GetLexeme())))
				refuse("the word of sentence " + nameOf(construction) + " has no inner slot of an internal class");
			// Asked inside the loop, so a dictionary without main sentences needs no such word.
			if (!dictionary.ContainsLexemeText(u"#EmergencyGap"))
				refuse("sentences need the word #EmergencyGap");
		}
	}

	// Translations.

	// Other dictionaries serve the analysis alone.
	bool isForSynthesis() const
	{
		return std::ranges::any_of(dictionary.BracketedConstructions(), [](const CBracketedConstruction* construction) {
			return construction->IsMainSentence() && construction->ShouldUseInSynthesis();
		});
	}

	void checkMeanings()
	{
		for (const CSemanticClass* meaning : dictionary.Classes()) {
			bool hasWord = false, hasRepresentative = false;
			for (const std::int32_t child : meaning->GetChildren()) {
				const CSemanticClass& word = *dictionary.GetClass(child);
				hasWord = hasWord || (word.IsLexical() && !word.GetLexemes().empty());
				hasRepresentative =
					hasRepresentative || (word.IsRepresentative() && word.IsTranslationViaParentAllowed());
			}
			// A meaning whose children carry no lexemes needs no representative, and a meaning
			// that is lexical itself is exempt.
			if (hasWord && !hasRepresentative && !meaning->IsLexical())
				refuse("no word stands for meaning " + nameOf(meaning) + " in translations");
		}
	}

	void checkSeparators(const CConjunctionRule& rule)
	{
		if (rule.GetPunctuators().empty())
			refuse("conjunction rule " + nameOf(&rule) + " has no separator");
		const std::array setByEngine = {header.EmptyPunctuator, header.CompositeJoinPunctuator,
		                                header.SentenceEndPunctuator};
		for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
			const std::int32_t number = separator.GetPunctuator();
			// The range is tested first, because the number then serves as an index. A virtual
			// punctuator passes only if it is one of the three taken from the header.
			const bool isKnown = number >= 0 && number < dictionary.Punctuators().Count();
			if (!isKnown ||
			    (dictionary.Punctuators()[number]->IsVirtual() && std::ranges::count(setByEngine, number) == 0))
				refuse("conjunction rule " + nameOf(&rule) + " has a separator that never stands in a text");
		}
	}

	void checkEllipsisTemplates()
	{
		const CObjectList<CEllipsisTemplate>& templates = dictionary.EllipsisTemplates();
		// Only the first template is looked at, so one of level 0 has to stand at the front of the
		// list. An empty list passes.
		if (!templates.IsEmpty() && templates[0]->GetLevel() != 0)
			refuse("no ellipsis template has level 0");
		for (const CEllipsisTemplate* ellipsis : templates) {
			for (const CEllipsisTemplateItem* item : ellipsis->GetItems())
				checkEllipsisItem(*item);
		}
	}

	// Calls itself for the members, so groups within groups are checked too. An item outside a
	// group has no parent, which the tests must allow for.
	void checkEllipsisItem(const CEllipsisTemplateItem& item)
	{
		const std::string subject = "template " + nameOf(&item.GetTemplate());
		const CEllipsisTemplateItem* const parent = item.GetParentGroup();
		if (item.IsEllipted() && parent == nullptr)
			refuse(subject + " has an ellipted item that is no member of a group");
		else if (item.HasOmittedCore() && item.GetLexeme() == nullptr)
			refuse(subject + " doesn't name the word that it restores");
		if (item.IsSlotChild() && !item.HasOmittedCore() && parent != nullptr && parent->HasOmittedCore())
			refuse(subject + " wants an ordinary link from a word that it has yet to restore");
		for (const CEllipsisTemplateItem* member : item.GetMembers())
			checkEllipsisItem(*member);
	}

	// Templates of phrases.

	void checkCollocationTemplate(const CCollocationItemTemplate& item)
	{
		const std::string subject = "template item " + nameOf(&item);
		if (!std::ranges::any_of(words, [&](const CWord& word) { return canStandFor(word, item); }))
			refuse("no word can stand for " + subject);
		const CObjectList<CCollocationItemTemplate>& children = item.GetChildren();
		if (!children.IsEmpty() && children[0]->FollowsPrevious())
			refuse("template item " + nameOf(children[0]) + " follows no other one");
		// The last child may be linked to a next one only where a free child can follow it, which
		// needs an item that isn't the root and allows such children.
		if (!children.IsEmpty() && children[children.Count() - 1]->IsLinkedToNext() &&
		    (item.IsRoot() || !item.AllowsFreeChildren()))
			refuse("template item " + nameOf(children[children.Count() - 1]) +
			       " has nothing behind it to be linked to");

		// Gathered over all the words that can stand for this item, so two children may find their
		// places in the forms of different words.
		const std::set<const CSurfaceSlotInstance*> slots = collectSlotsBelow(item);
		for (const CCollocationItemTemplate* child : children) {
			if (!std::ranges::any_of(slots, [&](const CSurfaceSlotInstance* slot) { return canHang(*child, *slot); }))
				refuse("no word for " + subject + " has a place for " + nameOf(child));
			// Goes on below a child even if it found no place, so one run tells the faults of the
			// deeper items too.
			checkCollocationTemplate(*child);
		}
	}

	static bool canStandFor(const CWord& word, const CCollocationItemTemplate& item)
	{
		return CGrammarValueExpression::IsSatisfied(item.GetExpression(), word.Values);
	}

	std::set<const CSurfaceSlotInstance*> collectSlotsBelow(const CCollocationItemTemplate& item) const
	{
		// Words share forms, and the set keeps each slot once; canHang may search all the words
		// for each of them.
		std::set<const CSurfaceSlotInstance*> slots;
		for (const CWord& word : words) {
			// An item without children has nothing to hang and gets an empty set.
			if (item.GetChildren().IsEmpty() || !canStandFor(word, item))
				continue;
			CArray<const CSyntParadigmLevel*> own;
			word.Paradigm->CollectLevels(*word.Class, own);
			for (const CSyntParadigmLevel* level : own) {
				for (const CSyntForm* form : *level)
					slots.insert(form->GetSurfaceSlots().begin(), form->GetSurfaceSlots().end());
			}
		}
		return slots;
	}

	// One and the same word must stand for the item and fill the slot; two words that can do one
	// each are not enough. An item that names no semantic slots is content with any lexical slot
	// that it allows.
	bool canHang(const CCollocationItemTemplate& item, const CSurfaceSlotInstance& instance) const
	{
		const CSurfaceSlot& slot = instance.GetSlot();
		const auto isExpressed = [&](std::uint16_t meaning) {
			return slot.GetDiathesisSemanticSlots().Contains(meaning) ||
			       std::ranges::count(slot.GetSemanticSlots(), meaning) > 0;
		};
		return slot.GetType() == TSurfaceSlotType::Lexical && item.AllowsSurfaceSlot(slot.GetNumber()) &&
		       (item.GetSemanticSlots().empty() || std::ranges::any_of(item.GetSemanticSlots(), isExpressed)) &&
		       std::ranges::any_of(
				   words, [&](const CWord& word) { return canStandFor(word, item) && canFill(word, instance); });
	}
};

} // namespace

// The check lives only for this call; the sentences are moved out of it and belong to the caller.
std::vector<std::string> FindGrammarFaults(const CSemanticDictionary& dictionary)
{
	return CGrammarCheck(dictionary).FindFaults();
}

} // namespace DictionaryWriter
