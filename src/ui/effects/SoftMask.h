#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace Client {

using namespace Engine;

class SoftMaskable;
class UIEffect;

// Shows what is below it only as far as a grey picture, stretched over its rectangle, says.
class SoftMask : public ScriptBehaviour {
    ENGINE_TYPE(SoftMask, ScriptBehaviour)

public:
    Ref<Material> sourceMaterial; // with the picture as "_ClipTex"; the mask makes a copy of it its own

    void AddEffect(UIEffect& effect);
    void RemoveEffect(const UIEffect& effect) { std::erase(effects, &effect); }
    void AddChild(SoftMaskable& child);
    void RemoveChild(const SoftMaskable& child) { std::erase(children, &child); }

private:
    std::vector<WeakRef<SoftMaskable>> children;
    std::vector<WeakRef<UIEffect>> effects;
    Vector4 lastRect; // in the world: left, bottom, right, top
    bool isOn = false;

    void UpdateArea();
    void PassMaskTo(UIEffect& effect) const;
    void Switch(bool on);
    void OnCreate() override;
    void OnEnable() override;
    void OnLateFrame() override { UpdateArea(); }
    void OnDisable() override { Switch(false); }
};

// Lets the soft mask above cut the graphics here and below.
class SoftMaskable : public ScriptBehaviour {
    ENGINE_TYPE(SoftMaskable, ScriptBehaviour)

public:
    void ResetGraphics(); // to be called when graphics were added or removed
    void RemoveGraphics(UI::MaskableGraphic& graphic);

private:
    friend class SoftMask;
    std::vector<WeakRef<UI::MaskableGraphic>> graphics;
    WeakRef<SoftMask> softMask;

    void Show(Material* material); // null: their own again
    void Collect(const SceneObject& object);
    void Join(SoftMask* mask);
    void OnCreate() override { ResetGraphics(); }
    void OnEnable() override { Join(GetComponentInParent<SoftMask>(true)); }
    void OnDisable() override { Join(nullptr); }
    void OnParentChanged() override;
};

// Keeps its object out of soft masks.
class ExcludeSoftMask : public ScriptBehaviour {
    ENGINE_TYPE(ExcludeSoftMask, ScriptBehaviour)

public:
    bool ExcludeChild = true; // and all below it
};

} // namespace Client
