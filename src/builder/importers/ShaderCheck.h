#pragma once

#include "builder/project/Source.h"

namespace Builder {

// Compiles a shader of the project for all its passes and kernels, without keywords and with each one alone, and reports the compiler's
// messages. It skips the client's own shaders, which have a test. Main thread.
void CheckShader(const Source& source, const std::string& text, Mistakes& mistakes);

// Reports a message with its line, such as "Stripes.shader:12(5): error: `colour' undeclared".
void ReportShader(std::string_view error, const Source& source, Mistakes& mistakes);

} // namespace Builder
