/*
 * Holds a name and one value that is a flag, a number or a text, behind the interface by which
 * debug attributes are read. It is filled either by a factory method or by default construction
 * followed by Serialize.
 */
#pragma once

#include "base/Base.h"
#include "sembra/TranslationDebugAttribute.h"

class CTranslationDebugAttribute : public SembraEngine::ITranslationDebugAttribute {
public:
	// To be read from an archive.
	CTranslationDebugAttribute() = default;

	static CPtr<CTranslationDebugAttribute> InitMarkerAttribute(std::u16string_view name);
	static CPtr<CTranslationDebugAttribute> InitIntegerAttribute(std::u16string_view name, std::int32_t value,
	                                                             bool isSummable);
	static CPtr<CTranslationDebugAttribute> InitStringAttribute(std::u16string_view name, std::u16string_view value);

	TType GetType() const override { return type; }
	CUnicodeString GetName() const override { return CUnicodeString(name); }
	bool IsSummable() const override { return isSummable; }
	bool GetBooleanValue() const override;
	std::int32_t GetValueAsInteger() const override;
	CUnicodeString GetValueAsText() const override;
	bool IsEqual(const ITranslationDebugAttribute& other) const override;
	CUnicodeString Compare(const ITranslationDebugAttribute& other) const override;

	void Serialize(CArchive& archive) override;

private:
	// Attributes are made while a sentence is analysed, and outlive it: everything is on the process heap.
	TType type = None;
	std::u16string name;
	bool booleanValue = false;
	// Only the field that belongs to the type carries the value; the others keep these defaults in
	// an attribute made by a factory method.
	std::int32_t integerValue = -1;
	std::u16string stringValue;
	bool isSummable = false;

	// Private, because it sets no value: the factory methods must add it.
	CTranslationDebugAttribute(TType type, std::u16string_view name) : type(type), name(name) {}
};
