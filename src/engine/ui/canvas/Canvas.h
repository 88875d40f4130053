#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/scene/Callbacks.h"
#include "engine/ui/canvas/RectTransform.h"

#include <memory>
#include <optional>

namespace Engine {

class CanvasContent;

enum class RenderMode { ScreenSpaceOverlay = 0, ScreenSpaceCamera = 1, WorldSpace = 2 };
ENGINE_ENUM(RenderMode, ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace)

// Draws the graphics below it, down to the next canvas. The topmost one of a tree is the root: it decides where all of them are drawn.
class Canvas : public Behaviour, public ReadyFirst {
    ENGINE_TYPE(Canvas, Behaviour)

public:
    RenderMode renderMode = RenderMode::ScreenSpaceOverlay; // of a root, as the next two
    Ref<Camera> worldCamera;                                // without one the mode `ScreenSpaceCamera` is an overlay
    float planeDistance = 100;
    int sortingOrder = 0;
    int additionalShaderChannels = 0; // kept; what a mesh needs is found out

    Canvas();
    ~Canvas() override;

    // Gives a nested canvas its own place among all canvases. Masks above do not cut it then.
    bool GetOverrideSorting() const { return overrideSorting; }
    void SetOverrideSorting(bool does);
    void SetStaysInRectMasks(bool does); // rectangular ones still do
    bool LeavesRectMasks() const { return overrideSorting && !staysInRectMasks; }

    bool IsRootCanvas() const { return GetRootCanvas() == this; }
    Canvas* GetRootCanvas() const;
    Canvas* GetCanvasAbove() const;                                       // null for a root
    bool IsOverlay() const;                                               // its root is
    Camera* GetCamera() const;                                            // the one that its root names; null for overlays
    float GetScaleFactor() const { return GetRootCanvas()->scaleFactor; } // pixels a unit
    void SetScaleFactor(float factor);                                    // of a root; a scaler does so in every frame
    Vector2 GetScreenSize() const;                                        // pixels of the screen or of the camera
    int GetOrder() const;                                                 // the `sortingOrder` in force
    int GetLayer() const; // in force: a nested canvas on the layer 0, as things that scripts make are, is on that of the canvas above it

    // To be called when an object was added, removed, moved or switched, or got other graphics.
    void MarkHierarchy(RectTransform* changed);
    CanvasContent& GetContent() const { return *content; }

    // Returns the canvas that a component belongs to, even if that is disabled; null if there is none.
    static Canvas* Of(const Component& component) { return component.GetComponentInParent<Canvas>(true); }

    // Enabled roots, in the order of the hierarchy.
    static std::span<Canvas* const> Roots();
    void FollowScreen(); // gives a root its size and place; a canvas that is no root any more gets back its own

private:
    bool overrideSorting = false, staysInRectMasks = false;
    float scaleFactor = 1;
    std::unique_ptr<CanvasContent> content;

    struct Placement {
        Vector2 sizeDelta;
        Vector3 position; // from its anchors
        Quaternion rotation;
        Vector3 scale;
    };
    std::optional<Placement> own; // before it followed the screen
    Placement given;              // by the screen

    RectTransform& GetRectangle() const { return static_cast<RectTransform&>(*transform); }
    Placement GetPlacement() const;
    void LeaveScreen();

    void JoinRoots(); // if it turns out to be one; at its place in any case
    void LeaveRoots();
    void MoveRootsBelow() const;

    void GetReady() override;
    void OnCreate() override { MoveRootsBelow(); }
    void OnDestroy() override { MoveRootsBelow(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void MarkAll() const; // graphics below belong to another canvas now, or to one of another scale
};

} // namespace Engine
