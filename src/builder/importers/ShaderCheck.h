#pragma once

#include "builder/project/Source.h"

namespace Builder {

// Compiles a shader of the project for all its passes and kernels, with no keyword and with each alone, and reports what the compiler says.
// The client's own shaders are left out, as they have a test. Main thread.
void CheckShader(const Source& source, const std::string& text, Mistakes& mistakes);

} // namespace Builder
