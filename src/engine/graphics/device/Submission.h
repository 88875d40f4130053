#pragma once

#include "engine/graphics/device/Draw.h"

namespace Engine {

// Turns draws into calls of OpenGL. The records of up to 60 objects go to the card at once; a draw then only tells where its own lie.
struct Submission {
    static void Run(std::span<const Draw> draws, bool invertsCulling);
    static const Draw* Current(); // for messages
    // Takes over what a block says about the drawn object itself. An array gives each instance its own element.
    static void Override(ObjectRecord& record, const ShaderValues& values, size_t instance);
    static void Release();
};

} // namespace Engine
