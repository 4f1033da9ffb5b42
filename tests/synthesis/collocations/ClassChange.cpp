/*
 * Gives the root of a small tree another class through ChangeClassByCollocation and checks what
 * the node still says. The fixture's words carry semantemes in their classes, so a node made from
 * "kitten" starts with three of them. One test reads the semantemes that remain, the other the
 * class, the source class and the named properties. Both set SourceClass beforehand, since
 * otherwise nobody could see whether it is forgotten.
 */
#include "synthesis/collocations/ClassChange.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/NamedProperties.h"
#include "support/MeaningTree.h"

namespace {

// What only the former word implied goes with it; what the node says besides stays.
class ClassChange : public CMeaningTreeTest {
protected:
	using CClass = CTinyGrammar::CClass;

	ClassChange()
	{
		grammar.Semantemes.AddCategory(u"Age", {{u"Young", {{u"Newborn"}}}, {u"Aged"}});
		grammar.Semantemes.AddCategory(u"Size", {{u"Little"}, {u"Large"}}, {.IsPropagated = true});
		grammar.Semantemes.AddCategory(u"Tone", {{u"Rude"}, {u"Polite"}});
		addWord(u"kitten", {u"Newborn", u"Little", u"Polite"});
		addWord(u"puppy", {u"Young"});
		addWord(u"mare", {u"Large", u"Rude"});
		addWord(u"horse", {});
		// This is "horse", the class added last. The second test relies on the mark when "Being"
		// becomes "horse".
		grammar.Classes.All().back().IsRepresentative = true;
	}

	const CSemanticClass& classOf(std::string_view name)
	{
		for (const CSemanticClass* const each : dictionary().Classes()) {
			if (Utf8Str(GetDebugInfoOf(each).Name()) == name)
				return *each;
		}
		GenerateInternalError("no such class");
	}
	std::string meaningOf(const CConstituent& node)
	{
		std::string text;
		// The text follows the order in which the categories were added: age, size, tone. An
		// undefined one leaves no gap.
		for (int i = 0; i < dictionary().SemantemeCategories().Count(); ++i) {
			if (!node.SemanticValue.IsCategoryUndefined(i))
				text += (text.empty() ? "" : " ") +
				        Utf8Str(dictionary().Semantemes()[node.SemanticValue.GetCategoryValue(i)]->GetName());
		}
		return text;
	}

private:
	void addWord(const std::u16string& lemma, std::initializer_list<std::u16string_view> semantemes)
	{
		grammar.AddWord(lemma, u"Noun", grammar.Being);
		for (const std::u16string_view semanteme : semantemes)
			grammar.Classes.All().back().Semantemes.push_back(grammar.Semantemes.Semanteme(semanteme));
	}
};

TEST_F(ClassChange, LeavesWhatTheFormerWordDidNotImply)
{
	const struct {
		const char* From;
		const char* Said; // besides, or instead
		const char* To;
		const char* Meaning;
	} cases[] = {
		{"kitten", nullptr, "horse", "Little"}, // the size lives on where the new word is silent
		{"kitten", nullptr, "mare", "Large Rude"},
		{"kitten", nullptr, "puppy", "Young Little"},
		{"kitten", "Aged", "puppy", "Aged Little"},
		{"horse", "Aged", "mare", "Aged Large Rude"},
		{"kitten", "Aged", "Being", "Aged Little Polite"}, // a class above changes nothing
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(std::string(c.From) + " to " + c.To);
		CMeaningTree tree = make(c.From);
		CConstituent& node = *tree.Root;
		node.SourceClass = node.Class;
		// Takes the place of the implied value in the same category: "Aged" ousts "Newborn". As
		// "kitten" never implied it, the change to "puppy" keeps it and doesn't bring in "Young".
		if (c.Said != nullptr)
			node.SemanticValue.SetSemanteme(grammar.Semantemes.Semanteme(UnicodeStr(std::string_view(c.Said))));
		ChangeClassByCollocation(node, classOf(c.To), nullptr, TClassChange::Forced);
		EXPECT_EQ(meaningOf(node), c.Meaning);
		EXPECT_EQ(node.Class, &classOf(c.To));
	}
}

TEST_F(ClassChange, ForgetsTheSourceUnlessTheNewClassIsRelated)
{
	const auto change = [&](const char* from, const char* to, TClassChange force) {
		CMeaningTree tree = make(from);
		CConstituent& node = *tree.Root;
		node.SourceClass = node.Class;
		ChangeClassByCollocation(node, classOf(to), nullptr, force);
		return std::string(node.Class == &classOf(to) ? "changed" : "same") +
		       (node.SourceClass == nullptr ? ", no source" : "") + (node.NamedProperties.empty() ? "" : ", marked");
	};
	using enum TClassChange;
	// "Being" lies above "cat", so the node fits already and only force changes it, with the
	// source kept even then. Going to "mare" loses the source, whether from "cat" beside it or
	// from "Being" above it.
	EXPECT_EQ(change("cat", "Being", IfNeeded), "same");
	EXPECT_EQ(change("cat", "Being", Forced), "changed, marked");
	EXPECT_EQ(change("cat", "mare", IfNeeded), "changed, no source, marked");
	EXPECT_EQ(change("Being", "mare", IfNeeded), "changed, no source, marked");
	EXPECT_EQ(change("Being", "horse", IfNeeded), "changed"); // it speaks for the class
}

} // namespace
