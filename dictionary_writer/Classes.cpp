/*
 * Keeps the classes of one dictionary in the order in which they were added, numbers them and
 * turns them into records of the dictionary file. Add builds the tree, InheritSemantemes hands
 * semantemes down it, and WriteRecords first sums up what holds below a class and then writes the
 * records. One pass over the classes is enough for either, because parents stand before their
 * children. The records take over the labels of slots, collocations and idioms that the
 * descriptions hold at that moment, so these must have been entered before WriteRecords runs.
 */
#include "dictionary_writer/Classes.h"

#include "dictionary_writer/Lexemes.h"
#include "dictionary_writer/Semantemes.h"

namespace DictionaryWriter {

// The answered reference and the pointers in Parent and Children stay valid while more classes are
// added, since a deque doesn't move its elements when it grows at the end.
CClassDescription& CClasses::Add(CClassDescription description)
{
	CClassDescription& added = classes.emplace_back(std::move(description));
	// The size counts the new class already: with a firstNumber of 500 the third class gets 500 +
	// 3 - 1 = 502.
	added.Number = firstNumber + static_cast<std::int32_t>(classes.size()) - 1;
	if (added.Parent != nullptr)
		added.Parent->Children.push_back(&added);
	return added;
}

// Lexical classes and derivates are left out of the comparison, so the languages may differ in
// them. Both number and name of a semantic class must agree.
void CClasses::CheckMeanings(const CClasses& otherLanguage) const
{
	const auto collect = [](const CClasses& language) {
		std::map<std::int32_t, std::u16string> meanings;
		for (const CClassDescription& c : language.classes) {
			if (c.Type == CClassDescription::TType::Semantic)
				meanings.emplace(c.Number, c.Name);
		}
		return meanings;
	};
	const auto own = collect(*this), others = collect(otherLanguage);
	// The search stops at the end of the shorter map too, so both iterators must have reached
	// their ends for the maps to be equal.
	const auto [first, second] = std::ranges::mismatch(own, others);
	const auto describe = [](auto meaning, auto end) { return meaning == end ? "nothing" : Utf8Str(meaning->second); };
	Verify(first == own.end() && second == others.end(),
	       "two languages number their meanings otherwise: " + describe(first, own.end()) + " in one is " +
	           describe(second, others.end()) + " in the other");
}

void CClasses::InheritSemantemes(const CSemantemes& semantemes)
{
	// Going forwards, a parent has already taken over what it inherits when its children are
	// reached, so semantemes get down through any number of levels.
	for (CClassDescription& c : classes) {
		if (c.Parent != nullptr)
			semantemes.Inherit(c.Semantemes, c.Parent->Semantemes);
	}
}

namespace {

using TType = CClassDescription::TType;

struct CSubtree {
	std::vector<std::uint16_t> Semantemes; // those of its top too
	std::uint32_t LexicalClassCount = 0;   // without its top
};

// The -1 for no class is below the usual first number 0, which lets WriteRecords skip a missing
// parent with the same comparison as a foreign one.
std::int32_t numberOf(const CClassDescription* description)
{
	return description == nullptr ? -1 : description->Number;
}

// Keeps the order of the objects; where readers need ascending numbers, the caller sorts first.
CLabel numbers(CDictionaryFile& file, const auto& objects)
{
	if (objects.empty())
		return file.EmptyList();
	std::vector<std::int32_t> list;
	for (const auto* object : objects)
		list.push_back(object->Number);
	return file.Image.Add(ListOf(list));
}

CLabel ids(CDictionaryFile& file, const std::vector<CLabel>& objects)
{
	return objects.empty() ? file.EmptyList() : file.Image.Add(ListOf(objects));
}

// The classes above one, from the root down. A semantic class counts as its own ancestor; a lexical class and a
// derivate leave out themselves, a derivate its parent too: readers add those.
std::vector<std::int32_t> storedAncestors(const CClassDescription& description)
{
	const CClassDescription* lowest = &description;
	if (description.Type != TType::Semantic)
		lowest = description.Parent;
	// With semantic classes 0 and 4, a lexical class 9 below 4 and its derivate 12, the classes 4,
	// 9 and 12 all get the list 0, 4.
	if (description.Type == TType::Derivate && lowest != nullptr)
		lowest = lowest->Parent;
	std::vector<std::int32_t> ancestors;
	for (; lowest != nullptr; lowest = lowest->Parent)
		ancestors.push_back(lowest->Number);
	std::ranges::reverse(ancestors);
	return ancestors;
}

// Meanings of the same class share their list of ancestors.
class CAncestorLists {
public:
	explicit CAncestorLists(CDictionaryFile& file) : file(file) {}

	CLabel Get(const CClassDescription& description)
	{
		std::vector<std::int32_t> ancestors = storedAncestors(description);
		// A class has one parent, so the lowest ancestor determines the whole list. The key -1 is
		// for the empty list of a class that has nothing to store.
		CLabel& list = lists[ancestors.empty() ? -1 : ancestors.back()];
		if (!list)
			list = file.Image.Add(ListOf(ancestors));
		return list;
	}

private:
	CDictionaryFile& file;
	std::unordered_map<std::int32_t, CLabel> lists; // by the lowest ancestor
};

std::vector<const CClassDescription*> representatives(const CClassDescription& description)
{
	std::vector<const CClassDescription*> chosen;
	std::ranges::copy_if(description.Children, std::back_inserter(chosen), &CClassDescription::IsRepresentative);
	return chosen;
}

// Without arguments the reference stays null; it doesn't lead to an empty list.
CLabel lexicalFunctionArguments(CDictionaryFile& file, const CClassDescription& value)
{
	if (value.LexicalFunctionArguments.empty())
		return CLabel();
	CRecord list;
	list.Int32(static_cast<std::int32_t>(value.LexicalFunctionArguments.size()));
	// The argument is copied because its classes are sorted here and the description is const.
	for (CLexicalFunctionArgumentDescription argument : value.LexicalFunctionArguments) {
		std::ranges::sort(argument.Classes, {}, &CClassDescription::Number);
		const CLabel classes = numbers(file, argument.Classes);
		list.BeginEntry().Int16(argument.ArgumentSlot).Int16(argument.ValueSlot).Reference(classes);
	}
	return file.Image.Add(list);
}

CRecord recordOf(CDictionaryFile& file, const CClassDescription& c, CLabel ancestors, const CSubtree& subtree)
{
	CRecord record;
	record.Int32(c.Number).Int32(numberOf(c.Parent));

	// These fields fill one word of 32 bits: 16 for the types and flags up to
	// CanBeReferentiallyControlled, 15 for the slot and one for the last flag. Another flag would
	// shift all that follows.
	record.Bits(2, static_cast<std::uint32_t>(c.Type)).Flag(c.IsUnderConstruction).Flag(c.IsRepresentative);
	record.Bits(2, static_cast<std::uint32_t>(c.Hyperonym)).Flag(c.IsTranslationViaParentAllowed).Flag(c.IsNormal);
	record.Flag(c.IsGrammatical).Flag(c.IsPronoun).Flag(c.IsControlled).Flag(c.IsSpecial);
	record.Flag(c.IsLexicalFunction).Flag(c.IsIdiomatic).Flag(c.IsAutomatic).Flag(c.CanBeReferentiallyControlled);
	record.Bits(15, static_cast<std::uint32_t>(c.LexicalCoreSlot)).Flag(file.IsUserDictionary());

	record.Reference(lexicalFunctionArguments(file, c));
	record.Id(file.List(c.Semantemes)).Id(file.List(subtree.Semantemes)).Id(file.List(c.Grammemes));
	record.Reference(numbers(file, c.Lexemes)).Reference(numbers(file, representatives(c)));
	record.Reference(CSyntParadigms::AddLevelList(file, c.PrivateParadigmLevels))
		.Reference(ancestors)
		.Reference(file.List(c.PragmaticClasses));
	record.Reference(ids(file, c.SemanticSlots)).Reference(c.Rules).Reference(ids(file, c.Collocations));
	// The same list goes to one of two places: a semantic class has it in the first field and null
	// in the second, other classes have an empty list in the first and their idioms in the second.
	const CLabel idioms = ids(file, c.Idioms);
	record.Reference(c.Type == TType::Semantic ? idioms : file.EmptyList());
	record.Reference(c.Type == TType::Semantic ? CLabel() : idioms);

	record.Bits(20, subtree.LexicalClassCount).Flag(c.InheritsCollocations).Bits(11, 0);
	record.Reference(numbers(file, c.Children)).Int32(numberOf(c.HyperonymScope));
	record.Reference(numbers(file, c.PossibleHyperonyms));
	return record.Reference(numbers(file, c.PolysemicObjects)).Reference(numbers(file, c.MainPolysemicObjects));
}

} // namespace

void CClasses::WriteRecords(CDictionaryFile& file)
{
	// Children come behind their parents: going backwards, what holds below a class is complete when it is reached.
	std::vector<CSubtree> subtrees(classes.size());
	for (std::size_t i = classes.size(); i-- > 0;) {
		std::vector<std::uint16_t>& below = subtrees[i].Semantemes;
		below.insert(below.end(), classes[i].Semantemes.begin(), classes[i].Semantemes.end());
		// Children often repeat the semantemes of their parent, so the merged list is sorted and
		// freed of duplicates before it is passed on upwards.
		std::ranges::sort(below);
		below.erase(std::ranges::unique(below).begin(), below.end());
		// A parent from the main dictionary has a number below firstNumber and no entry in
		// subtrees.
		if (const CClassDescription* parent = classes[i].Parent; numberOf(parent) >= firstNumber) {
			CSubtree& above = subtrees[parent->Number - firstNumber];
			above.Semantemes.insert(above.Semantemes.end(), below.begin(), below.end());
			// A class with two lexical classes below it, one of which has a derivate, counts 2:
			// the derivate adds nothing.
			above.LexicalClassCount += subtrees[i].LexicalClassCount + (classes[i].Type == TType::Lexical ? 1 : 0);
		}
	}

	CAncestorLists ancestors(file);
	for (std::size_t i = 0; i < classes.size(); ++i) {
		CClassDescription& c = classes[i];
		// Must come before recordOf, which writes the numbers of the lexemes in the order it
		// finds.
		std::ranges::sort(c.Lexemes, {}, &CLexemeDescription::Number);
		c.Record = file.Image.Add(recordOf(file, c, ancestors.Get(c), subtrees[i]));
		const CLabel name = file.Image.AddSeldomRead(CRecord().Text(c.Name));
		c.ToolId = file.Name(TDictionaryObjectType::SemanticClass, c.Record, c.Name, name);
		file.Debug.AddToIndex(CDebugInformation::TNameIndex::Classes, c.Name, name, c.Number);
	}
}

} // namespace DictionaryWriter
