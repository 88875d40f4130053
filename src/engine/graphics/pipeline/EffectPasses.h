#pragma once

#include "engine/graphics/pipeline/CommandBuffer.h"

namespace Engine {

// What an effect does to a picture, pass by pass, recorded into a command buffer. The effect says what is drawn where, and no more: binding
// targets, a second texture where a pass reads the picture that it draws, the end of the effect's own textures and the way back to the
// picture are settled here.
class EffectPasses {
public:
    struct Pass {
        Material* material = nullptr;      // null: a copy
        int pass = -1;                     // -1: all
        Target source = Target::Picture(); // the shader's `_MainTex`; may be none
        Target target = Target::Picture(); // what the pass does not cover or blends with stays
        std::optional<Color> clear = {};   // the target is cleared to it first
    };

    // For effects on what the camera draws on. `picture` must be as large as its picture.
    EffectPasses(CommandBuffer& buffer, const RenderTextureDescriptor& picture)
        : EffectPasses(buffer, Target::Camera(), Target::Camera(), picture) {}
    virtual ~EffectPasses() = default;

    // A texture for as long as the effect runs. Shaders know it by its name.
    Target Texture(PropertyName name, const RenderTextureDescriptor& size, std::optional<FilterMode> filter = {});
    // A texture that later draws find by its name, those of this camera or of the whole frame.
    Target SharedTexture(PropertyName name, const RenderTextureDescriptor& size, std::optional<FilterMode> filter = {},
                         TextureLife life = TextureLife::Camera);

    void Draw(const Pass& pass);
    // Binds the target for things, meshes and kernels, and returns the buffer to draw with. A target without a depth of its own may take
    // the picture's.
    CommandBuffer& DrawInto(const Target& target, std::optional<Color> clear = {}, bool usesPictureDepth = false);

    void Name(std::string_view name) { buffer.name = name; } // of its section in the profiler
    void End();                                              // once, after the last pass

protected:
    CommandBuffer& buffer;
    Target color, depth; // where the picture lies now

    EffectPasses(CommandBuffer& buffer, const Target& color, const Target& depth, const RenderTextureDescriptor& descriptor = {})
        : buffer(buffer), color(color), depth(depth), descriptor(descriptor) {}

    virtual Target GoOn(); // returns what to read while the picture is drawn again

private:
    const RenderTextureDescriptor descriptor;
    std::array<int, 32> textures; // the effect's own, by name
    size_t textureCount = 0;

    const Target& Resolve(const Target& target) const { return target == Target::Picture() ? color : target; }
};

} // namespace Engine
