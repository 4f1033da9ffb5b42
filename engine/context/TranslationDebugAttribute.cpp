/*
 * Makes named debug values of three kinds, compares them and stores them in an archive. The
 * factory methods set the type together with the field that holds the value, and from then on the
 * type decides which field is read, compared or stored. A default-constructed attribute has type
 * None: its value getters fail their check until Serialize has loaded one into it.
 */
#include "context/TranslationDebugAttribute.h"

#include "base/ObjectRegistry.h"

static const CClassRegistration<CTranslationDebugAttribute> registration(u"TranslationDebugAttribute");

CPtr<CTranslationDebugAttribute> CTranslationDebugAttribute::InitMarkerAttribute(std::u16string_view name)
{
	CPtr<CTranslationDebugAttribute> attribute(new CTranslationDebugAttribute(Boolean, name));
	attribute->booleanValue = true;
	return attribute;
}

CPtr<CTranslationDebugAttribute> CTranslationDebugAttribute::InitIntegerAttribute(std::u16string_view name,
                                                                                  std::int32_t value, bool isSummable)
{
	CPtr<CTranslationDebugAttribute> attribute(new CTranslationDebugAttribute(Integer, name));
	attribute->integerValue = value;
	attribute->isSummable = isSummable;
	return attribute;
}

CPtr<CTranslationDebugAttribute> CTranslationDebugAttribute::InitStringAttribute(std::u16string_view name,
                                                                                 std::u16string_view value)
{
	CPtr<CTranslationDebugAttribute> attribute(new CTranslationDebugAttribute(String, name));
	attribute->stringValue = value;
	return attribute;
}

bool CTranslationDebugAttribute::GetBooleanValue() const
{
	Verify(type == Boolean, "the attribute has no boolean value");
	return booleanValue;
}

std::int32_t CTranslationDebugAttribute::GetValueAsInteger() const
{
	Verify(type != None, "the attribute has no value yet");
	// A text made by InitStringAttribute gives -1 here, the initial integerValue.
	return type == Boolean ? booleanValue : integerValue;
}

CUnicodeString CTranslationDebugAttribute::GetValueAsText() const
{
	Verify(type != None, "the attribute has no value yet");
	switch (type) {
	case Boolean:
		return UnicodeStr(booleanValue);
	case Integer:
		return UnicodeStr(integerValue);
	default:
		return CUnicodeString(stringValue);
	}
}

bool CTranslationDebugAttribute::IsEqual(const ITranslationDebugAttribute& other) const
{
	// The other attribute is known only by its interface, so values are compared as text: 5 equals
	// 5 through "5". Whether they are summable doesn't count.
	return type == other.GetType() && name == std::u16string_view(other.GetName()) &&
	       GetValueAsText() == other.GetValueAsText();
}

CUnicodeString CTranslationDebugAttribute::Compare(const ITranslationDebugAttribute& other) const
{
	if (IsEqual(other))
		return {};
	return CUnicodeString(type == other.GetType() ? u"Different values" : u"Different types");
}

void CTranslationDebugAttribute::Serialize(CArchive& archive)
{
	constexpr int Version = 1;
	archive.SerializeVersion(Version);
	// The type goes before the value because it tells which value follows. Loading overwrites
	// storedType; the check then keeps out None and unknown numbers before the cast.
	std::int32_t storedType = type;
	archive.SerializeSmallValue(storedType);
	archive.Check(storedType >= Boolean && storedType <= String);
	type = static_cast<TType>(storedType);
	// The archive takes a CUnicodeString, so the text is copied there and back, which changes
	// nothing when storing.
	const auto serializeText = [&](std::u16string& text) {
		CUnicodeString stored(text);
		archive.SerializeString(stored);
		text = stored;
	};
	serializeText(name);
	switch (type) {
	case Boolean:
		archive.SerializeBool(booleanValue);
		break;
	case Integer:
		archive.SerializeInt32(integerValue);
		break;
	default:
		serializeText(stringValue);
	}
	archive.SerializeBool(isSummable);
}
