/*
 * Turns target names into textures, binds them, copies between them and keeps the temporary
 * textures. Bind and Copy both resolve names through Find, which depends on the current camera,
 * the bound target and the global shader values. GetTemporary publishes its texture among those
 * globals, which is how a named target finds it. A nesting count marks the textures of a camera
 * that draws amid another one's picture, so that ending it leaves the outer picture's textures
 * alone.
 */
#include "engine/graphics/pipeline/Target.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/ForGood.h"

#include <algorithm>

namespace Engine {

Target Target::Of(Texture& texture, int mip) {
    Target target(Kind::Texture);
    target.texture = &texture;
    target.mip = mip;
    return target;
}

Target Target::Named(int id) {
    Target target(Kind::Named);
    target.id = id;
    return target;
}

namespace {

Camera* currentCamera = nullptr;

// Entries stay in the order of their creation, so among those with the same id the last is the one
// the name stands for.
struct Temporary {
    int id;
    Ref<RenderTexture> texture;
    TextureLife life;
    int nesting;
};
auto& temporaries = ForGood<std::vector<Temporary>>();
int nesting = 0; // of cameras that draw amid another one's picture

void Release(size_t index) {
    // Copied out before the erase, because the texture is still needed below and must stay alive
    // until it is given back.
    const Temporary ended = temporaries[index];
    temporaries.erase(temporaries.begin() + static_cast<std::ptrdiff_t>(index));
    const ShaderValues::Value* value = Device::globals.Find(ended.id);
    // If the global has been set to some other texture since, it is left as it is.
    if (value && value->object.Address() == ended.texture.Address()) {
        // Searches from the newest entry backwards. If an outer and a nested camera both made a
        // texture with id 7, releasing the nested one makes 7 stand for the outer one again.
        // Without another entry the name is removed.
        const auto hidden = std::ranges::find(temporaries.rbegin(), temporaries.rend(), ended.id, &Temporary::id);
        if (hidden != temporaries.rend())
            Device::globals.SetTexture(ended.id, hidden->texture.Get());
        else
            Device::globals.Remove(ended.id);
    }
    RenderTexture::ReleaseTemporary(ended.texture.Get());
}

// What need not be kept once another target is bound.
bool dropsColor = false, dropsDepth = false;

} // namespace

void Targets::UseCamera(Camera* camera) { currentCamera = camera; }
Camera* Targets::CurrentCamera() { return currentCamera; }

void Targets::EndCamera() {
    // Runs backwards because Release erases the entry, which moves only those behind it. Textures
    // with the life Frame stay, as do those of other nesting levels.
    for (size_t i = temporaries.size(); i-- > 0;)
        if (temporaries[i].life == TextureLife::Camera && temporaries[i].nesting == nesting) Release(i);
    // From here on the camera target means the screen, until another camera is set.
    currentCamera = nullptr;
}

// Releases the newest first, whatever their life or nesting.
void Targets::EndFrame() {
    while (!temporaries.empty()) Release(temporaries.size() - 1);
}

// Textures made while an Aside exists carry a higher number. Releasing by name or at a camera's
// end only touches entries with the current number.
Targets::Aside::Aside() { ++nesting; }
Targets::Aside::~Aside() { --nesting; }

Texture* Targets::Find(const Target& target) {
    switch (target.kind) {
    // Without a current camera this is the screen.
    case Target::Kind::Camera: return currentCamera ? &currentCamera->GetTarget() : &Device::Screen();
    case Target::Kind::Bound: return Device::Target().color;
    case Target::Kind::Texture: return target.texture.Get();
    case Target::Kind::Named: {
        const ShaderValues::Value* value = Device::globals.Find(target.id);
        return value ? Cast<Texture>(value->object.Get()) : nullptr;
    }
    default: return nullptr;
    }
}

void Targets::Bind(const Target& color, LoadAction colorLoad, StoreAction colorStore, const Target& depth, LoadAction depthLoad,
                   StoreAction depthStore) {
    // The store actions of the previous Bind take effect only now, when its target is about to be
    // replaced. This has to precede SetTarget, since Discard acts on what is bound.
    if (dropsColor || dropsDepth) Device::Discard(dropsColor, dropsDepth);
    dropsColor = colorStore == StoreAction::DontCare;
    dropsDepth = depthStore == StoreAction::DontCare;

    TargetBinding binding{.color = Cast<RenderTexture>(Find(color)), .mip = color.mip};
    const bool isCamera = color.kind == Target::Kind::Camera;
    // A bound depth is carried over to the new target. The camera's depth is its separate depth
    // target if it has one; in other cases the depth is looked up like a colour.
    if (depth.kind == Target::Kind::Bound)
        binding.depth = Device::Target().depth;
    else if (depth.kind == Target::Kind::Camera && currentCamera && currentCamera->GetDepthTarget())
        binding.depth = currentCamera->GetDepthTarget();
    else
        binding.depth = Cast<RenderTexture>(Find(depth));
    Device::SetTarget(binding);
    if (isCamera && currentCamera) {
        const Rect pixels = currentCamera->PixelRect();
        Device::SetViewport(pixels);
        const RenderTexture& whole = currentCamera->GetTarget();
        // A camera that draws on a part keeps what others have drawn beside it.
        if (pixels.width < static_cast<float>(whole.width) || pixels.height < static_cast<float>(whole.height)) return;
    }
    // Not reached by a camera that covers only a part: one 960 pixels wide on a target of 1920
    // returns above, and its DontCare for loading is ignored.
    if (colorLoad == LoadAction::DontCare || depthLoad == LoadAction::DontCare)
        Device::Discard(colorLoad == LoadAction::DontCare, depthLoad == LoadAction::DontCare);
}

// For what the card cannot copy by itself. The second pass writes depth.
static Shader& CopyShader() {
    // The vertex stage maps positions from -1 to 1 onto texture coordinates from 0 to 1, so the
    // quad shows the whole source.
    static const auto pass = [](const std::string& state, const std::string& output) {
        return "@pass\n@state cull 0 ztest 8 zwrite " + state +
               "\n@vertex\nout vec2 uv;\nvoid main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position.xy, 0.0, 1.0); }\n"
               "@fragment\nin vec2 uv;\nuniform sampler2D _MainTex;\n" +
               output + "\n";
    };
    // Allocated and never deleted, so the shader is not destroyed with the other statics at exit.
    static const Ref<Shader>& shader =
        *new Ref<Shader>(New<Shader>("@shader Copy\n" + pass("0", "out vec4 color;\nvoid main() { color = texture(_MainTex, uv); }") +
                                     pass("1", "void main() { gl_FragDepth = texture(_MainTex, uv).r; }")));
    return *shader;
}

// Draws into the bound target.
static void DrawCopy(Texture& source, bool isDepth) {
    static const int mainTexture = ShaderNames::Id("_MainTex");
    ShaderValues own;
    own.SetTexture(mainTexture, &source);
    // The flag serves as the pass number: 0 writes colour, 1 writes depth.
    Device::Submit({.pass = CopyShader().GetPass(isDepth), .geometry = Device::Quad(), .own = &own});
}

void Targets::Copy(const Target& source, const Target& target) {
    // Looked up before Bind, as a source of the kind Bound means what is bound until then.
    Texture* from = Find(source);
    Bind(target, LoadAction::Load, StoreAction::Store, Target::None(), LoadAction::Load, StoreAction::Store);
    RenderTexture* to = Device::Target().color ? Device::Target().color : Device::Target().depth;
    // The target stays bound even if there is nothing to copy.
    if (!from || !to || from == to) return;
    auto* drawn = Cast<RenderTexture>(from);
    // The card's own copy is tried only between render textures, onto the base level and not for a
    // camera's target, where Bind has set a viewport. If it reports failure, a quad is drawn
    // instead.
    if (drawn && target.kind != Target::Kind::Camera && !target.mip && Device::Copy(*drawn, *to)) return;
    DrawCopy(*from, to->IsDepth());
}

void Targets::CopyPart(Texture& source, const Rect& pixels, RenderTexture& target) {
    // For a part that starts at x = 64 in a source 256 wide, the viewport starts at -64 and is 256
    // wide, so the source's pixel 64 lands on the target's pixel 0.
    Bind(Target::Of(target), LoadAction::Load, StoreAction::Store, Target::None(), LoadAction::Load, StoreAction::Store);
    // Draws all of the source, but shifted so that the wanted part covers the target.
    Device::SetViewport({-pixels.x, -pixels.y, static_cast<float>(source.width), static_cast<float>(source.height)});
    DrawCopy(source, target.IsDepth());
}

// The temporary texture also becomes the global texture of this name.
RenderTexture& Targets::GetTemporary(int id, const RenderTextureDescriptor& descriptor, std::optional<FilterMode> filter,
                                     TextureLife life) {
    // Leaves at most one texture per name and nesting level. One of an outer picture with this
    // name remains and is only hidden.
    ReleaseTemporary(id);
    const Ref<RenderTexture> texture = RenderTexture::GetTemporary(descriptor);
    if (filter) texture->filterMode = *filter;
    temporaries.push_back({id, texture, life, nesting});
    Device::globals.SetTexture(id, texture.Get());
    return *texture;
}

void Targets::ReleaseTemporary(int id) {
    // An unknown name, or one that only an outer picture uses, does nothing.
    for (size_t i = temporaries.size(); i-- > 0;)
        if (temporaries[i].id == id && temporaries[i].nesting == nesting) return Release(i);
}

} // namespace Engine
