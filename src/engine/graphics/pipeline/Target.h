#pragma once

#include "engine/graphics/device/RenderTexture.h"

#include <optional>

namespace Engine {

class Camera;

enum class LoadAction { Load, DontCare };
enum class StoreAction { Store, DontCare };
enum class TextureLife { Camera, Frame }; // the name stands for the texture until the end of this

// Names what is drawn into, or where a picture comes from.
class Target {
public:
    static Target None() { return {}; }
    static Target Camera() { return Target(Kind::Camera); }   // what the camera draws on
    static Target Bound() { return Target(Kind::Bound); }     // what is bound when the command runs
    static Target Picture() { return Target(Kind::Picture); } // what an effect changes, see `EffectPasses`
    static Target Of(Texture& texture, int mip = 0);
    static Target Named(int id); // the temporary or global texture of that name

    bool operator==(const Target& other) const = default;

private:
    friend struct Targets;
    enum class Kind : uint8_t { None, Camera, Bound, Picture, Texture, Named };

    Kind kind = Kind::None;
    int id = 0, mip = 0;
    Ref<Texture> texture;

    Target() = default;
    explicit Target(Kind kind) : kind(kind) {}
};

// What the commands of a camera share: the camera whose target they mean, and temporary textures.
struct Targets {
    static void UseCamera(Camera* camera); // null: the screen
    static Camera* CurrentCamera();
    static void EndCamera(); // releases the camera's temporary textures
    static void EndFrame();  // releases all of them

    static void Bind(const Target& target) { // with its own depth, if it has any
        Bind(target, LoadAction::Load, StoreAction::Store, target, LoadAction::Load, StoreAction::Store);
    }
    static void Bind(const Target& color, LoadAction colorLoad, StoreAction colorStore, const Target& depth, LoadAction depthLoad,
                     StoreAction depthStore);
    static Texture* Find(const Target& target);                                       // what is read under this name; null if there is none
    static void Copy(const Target& source, const Target& target);                     // scaled, as the source's filter says
    static void CopyPart(Texture& source, const Rect& pixels, RenderTexture& target); // which is as large as the part

    static RenderTexture& GetTemporary(int id, const RenderTextureDescriptor& descriptor, std::optional<FilterMode> filter = {},
                                       TextureLife life = TextureLife::Camera);
    static void ReleaseTemporary(int id);

    // Lets another camera draw in the middle of a picture. Afterwards the names stand for that picture's textures again.
    struct Aside {
        Aside();
        ~Aside();
        Aside(const Aside&) = delete;
    };
};

} // namespace Engine
