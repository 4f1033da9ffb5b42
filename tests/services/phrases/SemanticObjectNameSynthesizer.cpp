/*
 * Checks the names that the synthesizer gives to lexical classes, terms and idioms. CNames holds a
 * dictionary and a synthesizer for one language: ClassOf finds a class by its debug name, and the
 * NameOf overloads turn a class number or the id of a collocation into text. The synthesizer must
 * be initialized before it is asked for a name, which the constructor sees to.
 */
#include "sembra/SemanticObjectNameSynthesizer.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/words/SemanticClass.h"
#include "support/TreeEngine.h"

namespace {

class CNames {
public:
	const CSemanticDictionaryPtr Dictionary;
	const CPtr<ISemanticObjectNameSynthesizer> Synthesizer =
		CreateObject<ISemanticObjectNameSynthesizer>(u"Sembra.Engine.ISemanticObjectNameSynthesizer");

	// The comma creates a temporary engine before the dictionary is requested, and that engine
	// lives until the member holds the pointer.
	explicit CNames(std::uint16_t language) : Dictionary((CTreeEngine(), GetSemanticDictionary(language)))
	{
		Synthesizer->Initialize(language);
	}

	const CSemanticClass& ClassOf(std::u16string_view name) const
	{
		const auto index = CDictionaryDebugInfo::TNameIndex::LexicalClasses;
		// A name that the dictionary lacks makes value() throw, so a misspelt class stops the
		// test.
		return *Dictionary->GetClass(Dictionary->GetDebugInfo().FindIdByName(index, name).value());
	}
	std::string NameOf(std::u16string_view lexicalClass) const
	{
		return Utf8Str(Synthesizer->SynthesizeClassName(ClassOf(lexicalClass).GetNumber()));
	}
	std::string NameOf(const CObjectList<CCollocation>& collocations) const
	{
		// Only the first collocation is named, and the list must not be empty.
		const CCollocation* const first = *collocations.begin();
		return Utf8Str(Synthesizer->SynthesizeName(GetObjectId(first, first)));
	}
};

TEST(SemanticObjectNameSynthesizer, NamesClassesTermsAndIdioms)
{
	// Both languages are in use at once and take turns in the loop, so neither synthesizer may
	// affect the other.
	const CNames english(English), russian(Russian);
	for (int i = 0; i < 2; ++i) { // one name leaves nothing for the next
		EXPECT_EQ(english.NameOf(u"doctor/Doctor"), "doctor");
		EXPECT_EQ(english.NameOf(english.ClassOf(u"CentralBank").GetTerms()), "central bank");
		EXPECT_EQ(english.NameOf(english.ClassOf(u"take/Speaking").GetIdioms()), "take the floor");
		EXPECT_EQ(english.NameOf(u"small/Small"), "small");
		EXPECT_EQ(english.NameOf(u"see/Seeing"), "see");
		EXPECT_EQ(english.NameOf(u"they/Mentioned"), "they");

		EXPECT_EQ(russian.NameOf(u"женщина/Woman"), "женщина");
		EXPECT_EQ(russian.NameOf(russian.ClassOf(u"CentralBank").GetTerms()), "центральный банк");
		EXPECT_EQ(russian.NameOf(russian.ClassOf(u"взять/Speaking").GetIdioms()), "взять слово");
		EXPECT_EQ(russian.NameOf(u"новый/New"), "новый");
		EXPECT_EQ(russian.NameOf(u"быть/Auxiliary"), "быть");
	}
}

TEST(SemanticObjectNameSynthesizer, RefusesWhatHasNoNameAndKeepsWhatItHad)
{
	const CNames names(English);
	ISemanticObjectNameSynthesizer& synthesizer = *names.Synthesizer;
	// Besides a negative number and one far too large, this tries a class that does exist:
	// "Doctor" is refused, while "doctor/Doctor" has a name.
	for (const std::int32_t unknown : {-1, 1 << 29, names.ClassOf(u"Doctor").GetNumber()})
		EXPECT_THROW(synthesizer.SynthesizeClassName(unknown), CInternalException) << unknown;
	for (const std::int32_t unknown : {-1, 0, 1 << 29})
		EXPECT_THROW(synthesizer.SynthesizeName(unknown), CInternalException) << unknown;
	EXPECT_THROW(synthesizer.Initialize(Japanese), CException); // has no dictionary here
	// A failed Initialize leaves the earlier language in force, so English names can still be
	// made.
	EXPECT_TRUE(synthesizer.IsInitialized());
	EXPECT_EQ(names.NameOf(u"doctor/Doctor"), "doctor");

	const auto fresh = CreateObject<ISemanticObjectNameSynthesizer>(u"Sembra.Engine.ISemanticObjectNameSynthesizer");
	EXPECT_FALSE(fresh->IsInitialized());
	EXPECT_THROW(fresh->SynthesizeClassName(0), CInternalException);
}

} // namespace
