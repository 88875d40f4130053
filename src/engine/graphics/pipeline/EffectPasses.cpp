/*
 * Records the passes of an effect as blits and bound targets, where `Target::Picture()` stands for
 * whatever `color` is at that moment. Textures are noted by id as they are made, so that `End` can
 * release them, and a pass that reads the picture it draws goes through `GoOn` first.
 */
#include "engine/graphics/pipeline/EffectPasses.h"

#include <algorithm>

namespace Engine {

Target EffectPasses::Texture(PropertyName name, const RenderTextureDescriptor& size, std::optional<FilterMode> filter) {
    textures.at(textureCount++) = name.id;
    return SharedTexture(name, size, filter);
}

Target EffectPasses::SharedTexture(PropertyName name, const RenderTextureDescriptor& size, std::optional<FilterMode> filter,
                                   TextureLife life) {
    buffer.GetTemporary(name, size, filter, life);
    return Target::Named(name.id);
}

void EffectPasses::Draw(const Pass& pass) {
    const bool isPicture = pass.target == Target::Picture(), readsItself = isPicture && pass.source == pass.target;
    // A copy is taken before the clear below, which would wipe what the pass reads. The target is
    // resolved after it, as an override of `GoOn` may change `color`.
    const Target source = readsItself ? GoOn() : Resolve(pass.source);
    if (pass.clear) DrawInto(pass.target, pass.clear);
    buffer.Blit(source, Resolve(pass.target), pass.material, pass.pass, isPicture ? depth : Target::None());
}

CommandBuffer& EffectPasses::DrawInto(const Target& target, std::optional<Color> clear, bool usesPictureDepth) {
    const bool isPicture = target == Target::Picture();
    const Target& own = Resolve(target);
    buffer.SetTarget(own, LoadAction::Load, StoreAction::Store, isPicture || usesPictureDepth ? depth : own, LoadAction::Load,
                     StoreAction::Store);
    // The picture's depth is left as it is; another target has its own cleared along with the
    // color.
    if (clear) buffer.ClearTarget(!isPicture && !usesPictureDepth, true, *clear);
    return buffer;
}

void EffectPasses::End() {
    if (!buffer.SizeInBytes()) return;
    while (textureCount) buffer.ReleaseTemporary(textures[--textureCount]);
    if (color != Target::None()) DrawInto(Target::Picture());
}

Target EffectPasses::GoOn() {
    static const PropertyName copy("_EffectSource");
    // Later passes refill the copy that the first one made, so it takes just one of the 32 places.
    const bool isThere = std::ranges::count(textures.begin(), textures.begin() + textureCount, copy.id);
    const Target source = isThere ? Target::Named(copy.id) : Texture(copy, descriptor);
    buffer.Blit(color, source);
    return source;
}

} // namespace Engine
