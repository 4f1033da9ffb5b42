#pragma once

#include "foundation/XmlLog.h"

#include <span>

class CConstituentFragment;
class CGenericConstituent;

// A node of the debug log for one attempt to make something of a rough constituent and certain children. It tells why
// the attempt was refused; without a refusal it ends as a success. Costs nothing unless it is on.
class CBuildAttemptLog {
public:
	CBuildAttemptLog(bool isOn, std::u16string_view name, const CGenericConstituent& rough, int begin, int end,
	                 std::span<const CConstituentFragment* const> children = {})
	{
		if (isOn) [[unlikely]]
			open(name, rough, begin, end, children);
	}

	bool IsOn() const { return node.has_value(); }
	// Always false, for the caller to pass on. The child that is to blame may be missing.
	bool Refuse(std::u16string_view reason, const CConstituentFragment* child = nullptr)
	{
		if (IsOn()) [[unlikely]]
			writeRefusal(reason, child);
		return false;
	}

private:
	std::optional<CXmlLogNodeScope> node;

	void open(std::u16string_view name, const CGenericConstituent& rough, int begin, int end,
	          std::span<const CConstituentFragment* const> children);
	void writeRefusal(std::u16string_view reason, const CConstituentFragment* child);
};
