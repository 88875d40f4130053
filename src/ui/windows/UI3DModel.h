#pragma once

#include "engine/animation/Animator.h"
#include "engine/object/Actions.h"
#include "ui/windows/ClearMaskGraphic.h"
#include "ui/windows/RendererHost.h"
#include "world/attachments/SceneObjectAttach.h"

namespace Client {

// Shows figures with all they wear in a window. They stand below it, and look as before once they have left.
class UI3DModel : public RendererHost {
    ENGINE_TYPE(UI3DModel, RendererHost)

public:
    UI3DModel() { raycastTarget = false; }

    void SetNoOverrideOrder(bool noOverride) { _noOrderOverride = noOverride; } // they keep their orders and queues, from then on
    void SetIsGrey(bool isGray);                                                // until it is switched off
    void SetIsSupportClip(bool isSupportClip);                                  // whether rectangular masks cut them
    void SetIsSupportMask(bool isSupportMask);                                  // ends the mask above behind them
    void SetOverrideLayer(int layer);                                           // of all; -1: by their kinds
    void SetOnEnableCallBack(Sys::Action<> callback) { onEnableCallback = std::move(callback); }
    void SetOnDisableCallBack(Sys::Action<> callback) { onDisableCallback = std::move(callback); }

    // To be called when a figure has come, and when one leaves. Those that are there when this is switched on are found.
    void OnAddSceneobject(SceneObject* targetObj);
    void OnRemoveSceneObject(SceneObject* targetObj);

    int SetOverrideOrder(int order, int maxOrder) override;
    void GiveOwnLooks(Renderer& copy) const override;
    void AddCopy(Renderer& copy, const Renderer& source) override;
    void TakeCopies(std::span<Renderer* const> copies) override;

private:
    struct Animated {
        WeakRef<SceneObject> figure;
        AnimatorCullingMode mode; // that it had

        static void Describe(TypeBuilder<Animated>& type);
    };
    bool isSupportMask = false, isSupportClip = false, _noOrderOverride = false, isGray = false;
    int _overrideLayer = -1;
    std::vector<OrderedRenderer> renderers;
    std::vector<WeakRef<Game::SceneObjectAttach>> attaches; // whose effects are still to come
    std::vector<Animated> animated;
    std::optional<Vector4> clipArea;
    float lastCheckChildTime = 0;
    Ref<ClearMaskGraphic> clearMask; // made by this one
    Sys::Action<> onEnableCallback, onDisableCallback;

    void Take(const SceneObject& object);
    void Take(Renderer& renderer);
    void Arrange();
    void TakeAttaches(const SceneObject& object);
    void ChooseLayer(Renderer& renderer) const;
    void SpreadQueues() const;
    bool HasEffect() const { return clipArea || isGray; }
    void ShowState() const;
    void ShowState(Renderer& renderer) const;
    void CheckAttaches();
    void Sweep();
    void Clear();
    void UpdateClearMask(bool isOn);
    void OnClipChanged() override;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnParentChanged() override;
};

} // namespace Client
