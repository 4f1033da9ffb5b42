#pragma once

#include "base/Memory.h"

#include <atomic>
#include <type_traits>

namespace Brindle {

class CArchive;

// Counted pointer to anything with AddRef and Release.
template <class T>
class CPtr {
public:
	CPtr() = default;
	CPtr(std::nullptr_t) {}
	CPtr(T* object) : object(object) { addRef(); }
	CPtr(const CPtr& other) : CPtr(other.object) {}
	CPtr(CPtr&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
	template <class TOther>
	    requires std::is_convertible_v<TOther*, T*>
	CPtr(const CPtr<TOther>& other) : CPtr(other.Get())
	{
	}
	~CPtr() { release(); }

	CPtr& operator=(CPtr other) noexcept
	{
		std::swap(object, other.object);
		return *this;
	}

	T* Get() const { return object; }
	T& operator*() const { return *object; }
	T* operator->() const { return object; }
	explicit operator bool() const { return object != nullptr; }
	friend bool operator==(const CPtr&, const CPtr&) = default;
	friend bool operator==(const CPtr& pointer, const T* object) { return pointer.object == object; }

private:
	T* object = nullptr;

	void addRef() const
	{
		if (object != nullptr)
			object->AddRef();
	}
	void release() const
	{
		if (object != nullptr)
			object->Release();
	}
};

// Base of every interface that crosses module borders, always inherited virtually. Counts atomically.
class IObject {
public:
	IObject(const IObject&) = delete;
	IObject& operator=(const IObject&) = delete;

	void AddRef() const noexcept { referenceCount.fetch_add(1, std::memory_order_relaxed); }
	void Release() const noexcept
	{
		if (referenceCount.fetch_sub(1, std::memory_order_acq_rel) == 1)
			delete this;
	}

	// Writes or reads the object, as the archive's direction says. An internal error where a class has no archive form.
	virtual void Serialize(CArchive& archive);

protected:
	IObject() = default;
	virtual ~IObject() = default;

private:
	mutable std::atomic<int> referenceCount = 0;
};

// Base of counted objects that stay inside one thread: no atomics, objects come from the current memory manager.
template <class TDerived>
class CThreadObject : public CManaged {
public:
	void AddRef() const noexcept { ++referenceCount; }
	void Release() const noexcept
	{
		if (--referenceCount == 0)
			delete static_cast<const TDerived*>(this);
	}
	bool IsShared() const { return referenceCount > 1; }

protected:
	CThreadObject() = default;
	CThreadObject(const CThreadObject&) noexcept {}
	CThreadObject& operator=(const CThreadObject&) noexcept { return *this; }
	~CThreadObject() = default;

private:
	mutable int referenceCount = 0;
};

template <class T, class... TArguments>
CPtr<T> MakeObject(TArguments&&... arguments)
{
	return CPtr<T>(new T(std::forward<TArguments>(arguments)...));
}

// The interface T of an object, or none when the object does not answer it.
template <class T, class TObject>
CPtr<T> QueryInterface(const CPtr<TObject>& object)
{
	return CPtr<T>(dynamic_cast<T*>(object.Get()));
}

} // namespace Brindle
