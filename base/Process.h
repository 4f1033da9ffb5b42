#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace Brindle {

// Starts a program and doesn't wait for it. The arguments reach it as they are: no shell reads them.
void StartProcess(std::u16string_view program, std::initializer_list<std::u16string_view> arguments);

// Processor time that this process has spent in its own code so far, in units of 100 ns.
std::uint64_t GetProcessUserTime();

} // namespace Brindle
