#pragma once

namespace Engine {

// Whether a line may end between two neighbouring characters.
bool MayBreakBetween(char32_t a, char32_t b);

} // namespace Engine
