/*
 * Checks how marker, integer and string attributes compare, convert and refuse the wrong getter,
 * then sends each through an in-memory archive into an object created by its class name.
 */
#include "context/TranslationDebugAttribute.h"

#include "base/ObjectRegistry.h"

TEST(TranslationDebugAttribute, TellsRunsApart)
{
	const auto marker = CTranslationDebugAttribute::InitMarkerAttribute(u"Failed");
	const auto five = CTranslationDebugAttribute::InitIntegerAttribute(u"X", 5, true);
	const auto text = CTranslationDebugAttribute::InitStringAttribute(u"X", u"5");
	// An empty result means equal, and the last argument, true against false here, does not count.
	// Another name is reported as different values.
	EXPECT_EQ(five->Compare(*CTranslationDebugAttribute::InitIntegerAttribute(u"X", 5, false)), u"");
	EXPECT_EQ(five->Compare(*CTranslationDebugAttribute::InitIntegerAttribute(u"Y", 5, true)), u"Different values");
	EXPECT_EQ(five->Compare(*text), u"Different types");
	// The text 5 is not parsed into a number; it gives -1, while a marker counts as 1.
	EXPECT_EQ(text->GetValueAsInteger(), -1);
	EXPECT_EQ(marker->GetValueAsInteger(), 1);
	EXPECT_THROW(five->GetBooleanValue(), CInternalException);

	for (const auto& original : {marker, five, text}) {
		CMemoryFile file;
		CArchive storing(file, TArchiveDirection::Storing);
		original->Serialize(storing);
		storing.Close();
		file.Seek(0, TSeekFrom::Begin);
		CArchive loading(file, TArchiveDirection::Loading);
		const auto loaded = CreateObject<SembraEngine::ITranslationDebugAttribute>(u"TranslationDebugAttribute");
		// An object fresh from the registry has no value to read until Serialize has filled it.
		EXPECT_THROW(loaded->GetValueAsText(), CInternalException);
		loaded->Serialize(loading);
		EXPECT_TRUE(loaded->IsEqual(*original));
		EXPECT_EQ(loaded->IsSummable(), original->IsSummable());
	}
}
