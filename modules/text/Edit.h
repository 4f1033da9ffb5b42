#pragma once

#include "base/Memory.h"

#include <memory>
#include <vector>

namespace Text {

// An edit that consists of several changes, each of which may run out of memory. Unless it is finished, all of them are
// taken back, in their reverse order. That needs no memory, since an array has room for whatever it held before.
class CEdit {
public:
	// One change, remembered before it is made: from then on it must not fail.
	class IChange {
	public:
		virtual ~IChange() = default;
		virtual void TakeBack() noexcept = 0;
	};

	CEdit() : outer(std::exchange(current, this)) {}
	~CEdit();
	CEdit(const CEdit&) = delete;
	CEdit& operator=(const CEdit&) = delete;

	void Finish();

	// On this thread, in whatever document.
	static bool IsRunning() { return current != nullptr; }
	static void Remember(std::unique_ptr<IChange> change) { current->changes.push_back(std::move(change)); }
	// For a change that a function takes back. Costs nothing while no edit runs.
	template <class TTakeBack>
	static void RememberBy(TTakeBack takeBack)
	{
		class CChange : public IChange {
		public:
			explicit CChange(TTakeBack takeBack) : takeBack(std::move(takeBack)) {}
			void TakeBack() noexcept override { takeBack(); }

		private:
			TTakeBack takeBack;
		};
		if (IsRunning())
			Remember(std::make_unique<CChange>(std::move(takeBack)));
	}

private:
	static BRINDLE_THREAD_LOCAL CEdit* current;
	CEdit* const outer;
	std::vector<std::unique_ptr<IChange>> changes;
};

} // namespace Text
