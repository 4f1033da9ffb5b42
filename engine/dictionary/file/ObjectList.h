#pragma once

#include "dictionary/file/Reference.h"

#include <iterator>

// Objects of one kind, named by their identifiers; an identifier may say "none". Numbered tables and the lists inside
// records have this form.
template <class T>
class CObjectList { // no record itself: its first member is one, and two of them can't begin at one address
public:
	class CIterator {
	public:
		using value_type = const T*;
		using difference_type = std::ptrdiff_t;

		CIterator() = default;
		explicit CIterator(const TObjectId* id) : id(id) {}

		const T* operator*() const { return ResolveObjectId<T>(id, *id); }
		CIterator& operator++()
		{
			++id;
			return *this;
		}
		CIterator operator++(int) { return CIterator(id++); }
		bool operator==(const CIterator&) const = default;

	private:
		const TObjectId* id = nullptr;
	};

	int Count() const { return ids.Count(); }
	bool IsEmpty() const { return ids.IsEmpty(); }
	const T* operator[](int index) const { return ResolveObjectId<T>(this, ids[index]); }
	CIterator begin() const { return CIterator(ids.begin()); }
	CIterator end() const { return CIterator(ids.end()); }

	const CObjectIdArray& Ids() const { return ids; }
	bool HasSameObjects(const CObjectList& other) const
	{
		return std::ranges::equal(ids, other.ids) && DictionaryStart(this) == DictionaryStart(&other);
	}

	// The list that a reference leads to; the reference 0 is an empty list.
	static const CObjectList& Resolve(const void* holder, std::int32_t reference)
	{
		return TableOrEmpty(ResolveOptionalReference<CObjectList>(holder, reference));
	}

private:
	CObjectIdArray ids;
};
static_assert(sizeof(CObjectList<void>) == sizeof(CObjectIdArray));
