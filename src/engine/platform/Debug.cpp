#include "engine/platform/Debug.h"

#include <cstdio>

namespace Engine {

static void Print(std::string_view text) { std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data()); }

void Debug::Log(std::string_view text, const Object*) { Print(text); }
void Debug::LogWarning(std::string_view text, const Object*) { Print(text); }
void Debug::LogError(std::string_view text, const Object*) { Print(text); }
void Debug::LogException(const std::exception& error, const Object*) { Print(error.what()); }

}  // namespace Engine
