#pragma once

#include "engine/graphics/pipeline/EffectPasses.h"

namespace Client {

// Carries out at once, in `OnImage`, what the function declares for a picture of that size.
template <class F> void RunPasses(std::string_view name, const RenderTexture& picture, F&& declare) {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get(name);
    EffectPasses passes(*buffer, picture.GetDescriptor());
    declare(passes);
    passes.End();
    buffer->Execute();
    CommandBuffer::Release(buffer);
}

} // namespace Client
