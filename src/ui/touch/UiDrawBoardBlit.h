#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/events/EventReceiver.h"

#include <functional>

namespace Client {

// Lets a finger wipe a picture away. Where it was, the alpha of a texture falls, and the raw image below this object fades with it: see the
// shader "ui/DrawBoard".
class UiDrawBoardBlit : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(UiDrawBoardBlit, ScriptBehaviour)

public:
    Ref<Texture2D> blitTexture;            // the brush: its alpha
    float blitInterval = 0.001f;           // seconds from print to print
    int blitWidth = 100, blitHeight = 100; // of the brush, in units of the screen
    float textureRatio = 0.5f;             // pixels a unit

    Texture2D* GetTexture(); // null before the board has a size
    void ResetBoard();
    void PlayDissolve(float duration); // of what is still covered; once, until it is switched off
    void SetReleaseCallback(std::function<void()> callback) { releaseCallback = std::move(callback); }

    void OnPointerDown(EventSystems::PointerEventData& data) override;
    void OnPointerUp(EventSystems::PointerEventData&) override { Release(); }
    void OnDrag(EventSystems::PointerEventData& data) override;

private:
    Ref<Texture2D> board;
    Former<Ref<Material>> authored;
    Ref<Material> material; // its own, with the board
    struct Brush {
        int width = 0, height = 0;
        std::vector<float> left; // what each pixel leaves of the alpha below, row by row
    } brush;
    Ref<Tweening::Tween> dissolve;
    std::optional<int> finger; // the one that counts
    Vector2 lastPoint;
    double nextTime = 0; // of the next print
    std::function<void()> releaseCallback;

    bool Prepare();
    Vector2 PixelAt(const Vector2& screen, const Camera* camera) const;
    void MakeBrush(const Vector2& size);
    void Wipe(const Vector2& from, const Vector2& to);
    void Release();
    void SwitchDissolve(bool isOn);
    void Dissolve(float share);

    void OnCreate() override;
    void OnEnable() override { ResetBoard(); }
    void OnDisable() override;
    void OnApplicationFocus(bool) override { Release(); }
};

} // namespace Client
