#pragma once

#include <initializer_list>
#include <string_view>

namespace Brindle {

// Starts a program and doesn't wait for it. The arguments reach it as they are: no shell reads them.
void StartProcess(std::u16string_view program, std::initializer_list<std::u16string_view> arguments);

} // namespace Brindle
