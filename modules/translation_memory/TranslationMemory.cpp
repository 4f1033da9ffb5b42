/*
 * Keeps translated sentences in memory and finds those that resemble a query, with one CTextIndex
 * for each language to compare the words. A base copies the units it is given or reads them from a
 * file. Both ways end in add, which numbers the units by their place in the array and puts their
 * texts into the indexes. FindMatches goes back from these numbers to the units, so the array and
 * the indexes change together, under one lock. Bases are held by name in the storage of an engine
 * object, which is what the registration offers to the outside.
 */
#include "modules/translation_memory/TranslationMemory.h"

#include "base/FileReplacement.h"
#include "base/ObjectRegistry.h"
#include "base/SerializeArray.h"
#include "modules/translation_memory/TextIndex.h"

#include <mutex>
#include <shared_mutex>

namespace TMEngine {

namespace {

class CTMUnit : public ITMUnit {
public:
	CTMUnit() = default;
	explicit CTMUnit(std::span<const CSegment> segments) : segments(segments.begin(), segments.end()) {}

	void AddSegment(CSegment segment) override { segments.push_back(std::move(segment)); }
	std::span<const CSegment> GetSegments() const override { return segments; }

	// The first text of the language, or null. The exception is told by its address, not its
	// content, so a second text of the same language can still be found. The pointer leads into
	// the array and may be lost when AddSegment makes it grow.
	const CSegment* FindSegment(std::uint16_t language, const CSegment* except = nullptr) const
	{
		const auto found = std::ranges::find_if(
			segments, [&](const CSegment& segment) { return segment.Language == language && &segment != except; });
		return found != segments.end() ? &*found : nullptr;
	}
	void Serialize(CArchive& archive) override;

private:
	CArray<CSegment> segments;
};

void CTMUnit::Serialize(CArchive& archive)
{
	// The direction of the archive decides whether this reads or writes, so the order of the two
	// calls is the file format for both Export and Import.
	SerializeSmallArray(archive, segments, 3, [&](CSegment& segment) {
		archive.SerializeValue(segment.Language);
		archive.SerializeString(segment.Text);
	});
}

class CTMMatch : public ITMMatch {
public:
	CTMMatch(int score, CPtr<const CTMUnit> unit, const CSegment& source, const CSegment& target)
		: score(score), unit(std::move(unit)), source(source), target(target)
	{
	}

	int GetScore() const override { return score; }
	std::u16string_view GetSourceText() const override { return source.Text; }
	std::u16string_view GetTargetText() const override { return target.Text; }

private:
	const int score;
	const CPtr<const CTMUnit> unit; // has the segments
	// Both refer into the segments of the unit above. As the match holds that unit, its texts stay
	// valid even after the base is deleted.
	const CSegment& source;
	const CSegment& target;
};

class CTMBase : public ITMBase {
public:
	int GetUnitCount() const override;
	CPtr<ITMUnit> CreateUnit() const override;
	void AddUnits(std::span<const CPtr<ITMUnit>> newUnits) override;
	CArray<CPtr<ITMMatch>> FindMatches(const CSegment& query, std::uint16_t targetLanguage,
	                                   int tolerance) const override;
	void Export(std::u16string_view path) const override;
	void Import(std::u16string_view path) override;

private:
	// Nobody else has them, so they don't change.
	CArray<CPtr<CTMUnit>> units;
	CHashMap<std::uint16_t, CTextIndex> indexes; // by language
	// Guards units and indexes: add takes it alone, the reading methods share it. They are const,
	// hence mutable.
	mutable std::shared_mutex lock;

	void add(std::span<const CPtr<CTMUnit>> newUnits);
};

int CTMBase::GetUnitCount() const
{
	const std::shared_lock reading(lock);
	return std::ssize(units);
}

CPtr<ITMUnit> CTMBase::CreateUnit() const
{
	const CMemoryManagerSwitcher defaultManager;
	return MakeObject<CTMUnit>();
}

void CTMBase::AddUnits(std::span<const CPtr<ITMUnit>> newUnits)
{
	const CMemoryManagerSwitcher defaultManager;
	// The copies are made before the lock is taken. A caller who later adds a segment to its own
	// unit changes nothing here, and a missing unit fails before the base is touched.
	CArray<CPtr<CTMUnit>> copies;
	for (const CPtr<ITMUnit>& unit : newUnits) {
		Verify(static_cast<bool>(unit), "a unit of a translation memory is missing");
		copies.push_back(MakeObject<CTMUnit>(unit->GetSegments()));
	}
	add(copies);
}

// All or none. A unit is found by its first text in each language.
void CTMBase::add(std::span<const CPtr<CTMUnit>> newUnits)
{
	const std::unique_lock writing(lock);
	const int oldCount = std::ssize(units);
	try {
		for (const CPtr<CTMUnit>& unit : newUnits) {
			// The unit goes in first, so its number is the size less one. In a base of 5 units the
			// first new one gets number 5, and the numbers ascend as CTextIndex::Add needs them.
			units.push_back(unit);
			// A second text of the same language stays out of the index, because FindMatches gets
			// the source by FindSegment, which returns the first one.
			for (const CSegment& segment : unit->GetSegments())
				if (unit->FindSegment(segment.Language) == &segment)
					indexes[segment.Language].Add(segment.Text, std::ssize(units) - 1);
		}
	} catch (...) {
		// Takes back everything from number oldCount on, in each language, as the failure may have
		// come after several texts or in the middle of one.
		for (auto& [language, index] : indexes)
			index.ForgetFrom(oldCount);
		units.resize(oldCount);
		throw;
	}
}

CArray<CPtr<ITMMatch>> CTMBase::FindMatches(const CSegment& query, std::uint16_t targetLanguage, int tolerance) const
{
	Verify(tolerance >= 0, "the number of different words is negative");
	const CMemoryManagerSwitcher defaultManager;
	const std::shared_lock reading(lock);
	CArray<CPtr<ITMMatch>> matches;
	const auto index = indexes.find(query.Language);
	if (index == indexes.end())
		return matches;
	for (const CTextIndex::CFound& found : index->second.Find(query.Text, tolerance)) {
		const CPtr<CTMUnit>& unit = units[found.Unit];
		const CSegment& source = *unit->FindSegment(query.Language);
		// With the source left out, a query may ask for its own language: a unit then answers only
		// if it has a second text in it.
		const CSegment* const target = unit->FindSegment(targetLanguage, &source);
		// The index ignores capitals and signs, so it reports 100 for "Yes!" and "yes". Such a
		// pair is cut to 99, and 100 is kept for texts that agree but for their edges. One changed
		// word of four gives 100 * 3 / 4 = 75.
		const bool isSame = TrimmedView(source.Text) == TrimmedView(query.Text);
		const int score = isSame ? SameTextScore : std::min(found.SameWords, SameTextScore - 1);
		// Even with a tolerance of 0 the index lets through texts that differ in signs or
		// capitals, so isSame has to decide then.
		if (target != nullptr && (isSame || tolerance > 0))
			matches.push_back(MakeObject<CTMMatch>(score, unit, source, *target));
	}
	// Stable, so that matches of equal score stay in the order in which their units were added.
	std::ranges::stable_sort(matches, std::ranges::greater(), [](const auto& match) { return match->GetScore(); });
	return matches;
}

constexpr std::uint32_t ExportSignature = 0x4D544253;
constexpr int ExportVersion = 1;

void CTMBase::Export(std::u16string_view path) const
{
	// Held until the file is written, so that the count and the units behind it agree. Meanwhile
	// add waits.
	const std::shared_lock reading(lock);
	CFileReplacement file(path);
	CArchive archive(file, TArchiveDirection::Storing);
	archive.WriteValue(ExportSignature);
	archive.SerializeVersion(ExportVersion, ExportVersion);
	archive.WriteValue<std::int32_t>(std::ssize(units));
	for (const CPtr<CTMUnit>& unit : units)
		unit->Serialize(archive);
	// The archive writes into the file, so it is closed first.
	archive.Close();
	file.Close();
}

void CTMBase::Import(std::u16string_view path)
{
	const CMemoryManagerSwitcher defaultManager;
	CFile file(path, TFileMode::Read);
	CArchive archive(file, TArchiveDirection::Loading);
	archive.Check(archive.ReadValue<std::uint32_t>() == ExportSignature);
	archive.SerializeVersion(ExportVersion, ExportVersion);
	// Everything is read into a list of its own, without the lock, so a damaged file fails before
	// the base is touched.
	CArray<CPtr<CTMUnit>> imported;
	// This also reads the count, which Export writes by hand as a std::int32_t.
	SerializeArray(archive, imported, 1, [&](CPtr<CTMUnit>& unit) {
		unit = MakeObject<CTMUnit>();
		unit->Serialize(archive);
	});
	archive.Check(archive.GetBytesLeft() == 0);
	// The units go behind those already there and aren't compared with them: importing a file
	// twice doubles its units.
	add(imported);
}

class CTMStorage : public ITMStorage {
public:
	bool HasBase(std::u16string_view name) const override { return bases.contains(name); }
	CPtr<ITMBase> CreateBase(std::u16string_view name) override;
	void DeleteBase(std::u16string_view name) override;

private:
	CStringMap<CPtr<ITMBase>> bases;
};

CPtr<ITMBase> CTMStorage::CreateBase(std::u16string_view name)
{
	const CMemoryManagerSwitcher defaultManager;
	// Without this check emplace would keep the old base and return it as if it were new.
	Verify(!HasBase(name), "there is a translation memory of this name");
	return bases.emplace(name, MakeObject<CTMBase>()).first->second;
}

void CTMStorage::DeleteBase(std::u16string_view name)
{
	const auto found = bases.find(name);
	// An unknown name is no error.
	if (found != bases.end())
		bases.erase(found);
}

class CTMEngine : public ITMEngine {
public:
	CPtr<ITMStorage> GetStorage() const override { return storage; }

private:
	// Made along with the engine: one engine returns the same storage each time, and two engines
	// share no bases.
	const CPtr<ITMStorage> storage = MakeObject<CTMStorage>();
};

const CClassRegistration<CTMEngine> registration(u"TMEngine");

} // namespace

} // namespace TMEngine
