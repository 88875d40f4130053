#pragma once

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/shader/DefaultTexture.h"
#include "engine/graphics/shader/PassState.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// A `.shader` file taken apart: GLSL, and lines that begin with `@`. Includes are resolved by the builder, which marks with `@from FILE
// LINE` where each line comes from.
struct ShaderText {
    struct Property {
        std::string name;
        std::vector<float> numbers;
        std::optional<DefaultTexture> texture; // instead of numbers
    };
    struct StateName { // a part of the state that is read from a property at every draw
        StatePart part;
        std::string property;
    };
    struct Pass {
        std::string name, tag;
        std::vector<std::string> keywords; // that its text knows, 64 at most
        PassState state;                   // with the defaults where names stand
        std::vector<StateName> stateNames;
        std::string vertex, fragment;
    };
    struct SubShader {
        int level = 0; // of detail
        int queue = RenderQueue::geometry;
        std::vector<Pass> passes;
    };
    struct Kernel {
        std::string name, text;
    };

    std::string name;
    std::vector<Property> properties;
    std::vector<SubShader> subShaders; // highest level first; empty for a compute shader
    std::vector<Kernel> kernels;       // of a compute shader
    std::vector<std::string> files;    // as lines are numbered

    // Raises `FormatError` with "file:line: what".
    static ShaderText Parse(std::string_view text, std::string_view file = "shader");
    static std::unique_ptr<ShaderText> ParseOrLog(std::string_view text, std::string_view name); // an empty one if it is wrong
    // Puts the files' names into what a compiler says.
    std::string NameFiles(std::string_view messages) const;
};

} // namespace Engine
