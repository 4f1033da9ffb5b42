#pragma once

#include "base/Base.h"

// Sentences with their translations. A host makes bases, fills them and hands them to the translation engine:
//     const auto storage = CreateObject<TMEngine::ITMEngine>(u"TMEngine")->GetStorage();
//     const auto base = storage->CreateBase(u"Letters");
//     base->Import(u"letters.memory");
namespace TMEngine {

struct CSegment {
	CUnicodeString Text;
	std::uint16_t Language = 0;
};

// One text in several languages.
class ITMUnit : public virtual IObject {
public:
	virtual void AddSegment(CSegment segment) = 0;
	virtual std::span<const CSegment> GetSegments() const = 0;
};

inline constexpr int SameTextScore = 100;

// A text of a base that resembles the one that was looked up.
class ITMMatch : public virtual IObject {
public:
	virtual int GetScore() const = 0; // how much of it is the same, in percent
	virtual std::u16string_view GetSourceText() const = 0;
	virtual std::u16string_view GetTargetText() const = 0;
};

// Several threads may use a base at once.
class ITMBase : public virtual IObject {
public:
	virtual int GetUnitCount() const = 0;
	virtual CPtr<ITMUnit> CreateUnit() const = 0; // not in the base yet
	virtual void AddUnits(std::span<const CPtr<ITMUnit>> units) = 0;

	// Best first. So many words may be different, missing or new, and then signs and capitals don't count either.
	// Without a tolerance only the same text will do, but for blanks and line ends at its edges.
	virtual CArray<CPtr<ITMMatch>> FindMatches(const CSegment& query, std::uint16_t targetLanguage,
	                                           int tolerance) const = 0;

	virtual void Export(std::u16string_view path) const = 0;
	// Adds the units of an exported base. A damaged file is ERR_BAD_ARCHIVE and adds none.
	virtual void Import(std::u16string_view path) = 0;
};

// Keeps bases by their names, in memory: what shall last is exported. Any text may be a name.
class ITMStorage : public virtual IObject {
public:
	virtual bool HasBase(std::u16string_view name) const = 0;
	virtual CPtr<ITMBase> CreateBase(std::u16string_view name) = 0; // an internal error when there is one
	virtual void DeleteBase(std::u16string_view name) = 0;          // whoever holds it keeps it
};

// Created as "TMEngine".
class ITMEngine : public virtual IObject {
public:
	virtual CPtr<ITMStorage> GetStorage() const = 0;
};

} // namespace TMEngine
