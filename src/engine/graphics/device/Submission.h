#pragma once

#include "engine/graphics/device/Draw.h"

namespace Engine {

// Turns draws into calls of OpenGL. The records of up to 56 objects go to the card at once; a draw then only says where its own begin.
struct Submission {
    static void Run(std::span<const Draw> draws, bool invertsCulling);
    static const Draw* Current(); // for messages
    // Copies into the record what the values say about the drawn object itself. An array gives each instance its own element.
    static void Override(ObjectRecord& record, const ShaderValues& values, size_t instance);
    static void Release();
};

} // namespace Engine
