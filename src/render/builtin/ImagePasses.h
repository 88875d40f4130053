#pragma once

#include "engine/graphics/pipeline/EffectPasses.h"

namespace Client {

// Runs at once, within `OnImage`, the passes that `declare` adds for a picture of this size.
template <class F> void RunPasses(std::string_view name, const RenderTexture& picture, F&& declare) {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get(name);
    EffectPasses passes(*buffer, picture.GetDescriptor());
    declare(passes);
    passes.End();
    buffer->Execute();
    CommandBuffer::Release(buffer);
}

} // namespace Client
