#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/Skybox.h"
#include "render/pipeline/SceneView.h"

// Flat things that show the scene before them. They only work without a pipeline asset.

namespace Client {

// When a camera sees the object, a hidden camera draws the mirrored scene into a texture for the object's materials. Mirrors that this
// camera sees draw no pictures of their own.
class MirrorBase : public CameraBehaviour {
    ENGINE_TYPE(MirrorBase, CameraBehaviour)

public:
    LayerMask m_ReflectLayers{-1};

protected:
    Ref<RenderTexture> texture; // until this is switched off

    virtual Renderer* FindRenderer() const;                             // whose materials show it
    virtual bool Prepare(const Camera& camera, Renderer& renderer) = 0; // makes the texture; false: it keeps its last picture
    virtual void Draw(Camera& camera) = 0;
    virtual void Show(Renderer& renderer) = 0; // the texture, by its materials
    void DrawScene(const Camera& camera, const SrpEngine::SceneView& view, Material* sky);
    virtual std::string GetCameraName() const;

private:
    static inline bool isDrawing = false;
    Ref<Camera> reflection;

    void OnWillDraw(Camera& camera) override;
    void OnDisable() override;
};

class SquareMirror : public MirrorBase {
    ENGINE_TYPE(SquareMirror, MirrorBase)

public:
    bool m_DisablePixelLights = true;
    int m_TextureSize = 256; // at least 64
    float m_ClipPlaneOffset = 0.07f;

protected:
    virtual Vector3 GetNormal(const Camera&) const { return transform->GetUp(); }
    virtual PropertyName GetTextureName() const = 0;
    void Draw(Camera& camera) override;

private:
    bool Prepare(const Camera& camera, Renderer& renderer) override;
    void Show(Renderer& renderer) override;
};

class Mirror2 final : public SquareMirror {
    ENGINE_TYPE(Mirror2, SquareMirror)

    PropertyName GetTextureName() const override { return "_ReflectionTex"; }
};

// Shows the scene without its fog.
class Mirror final : public SquareMirror {
    ENGINE_TYPE(Mirror, SquareMirror)

public:
    bool m_IsFlatMirror = true; // else it faces the camera
    Ref<Renderer> renderer;     // shows it in place of the thing itself

private:
    Renderer* FindRenderer() const override;
    Vector3 GetNormal(const Camera& camera) const override;
    PropertyName GetTextureName() const override { return "_Ref"; }
    void Draw(Camera& camera) override;
};

// A mirror whose texture has a given share of the picture's size.
class PlanarReflection final : public MirrorBase {
    ENGINE_TYPE(PlanarReflection, MirrorBase)

public:
    Ref<Material> reflectionMaterial; // at first the thing's own
    float clipPlaneOffset = 0.07f;
    float renderTextureScale = 0.3f;               // counts when it is switched on
    std::string refleCameraName = "reFlectCamera"; // cameras of such names see no reflection
    Ref<Material> skyboxMaterial;                  // in place of the scene's

private:
    Ref<Material> shownSky;

    bool Prepare(const Camera& camera, Renderer& renderer) override;
    void Draw(Camera& camera) override;
    void Show(Renderer& renderer) override;
    std::string GetCameraName() const override;
};

} // namespace Client
