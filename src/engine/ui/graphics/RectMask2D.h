#pragma once

#include "engine/ui/graphics/Interfaces.h"
#include "engine/ui/graphics/UIBehaviour.h"

namespace Engine::UI {

class MaskableGraphic;

// Cuts what lies below it along its rectangle. Costs no draws, but has sharp, straight edges.
class RectMask2D : public EventSystems::UIBehaviour, public IRaycastFilter {
    ENGINE_TYPE(RectMask2D, EventSystems::UIBehaviour)

public:
    const Vector4& GetPadding() const { return padding; } // left, bottom, right, top: how far inside of the rectangle it cuts
    void SetPadding(const Vector4& value) { padding = value; }
    bool IsRaycastLocationValid(const Vector2& screen, Camera* camera) override;

    static void Join(MaskableGraphic& graphic); // the nearest mask above it
    static void Leave(MaskableGraphic& graphic);
    static void UpdateAll();
    static Rect BoxOnRoot(const RectTransform& rectangle); // around it, as the root canvas sees it

private:
    struct Entry {
        WeakRef<MaskableGraphic> graphic;
        uint32_t version = 0; // of its pose, when it was last notified
        bool isNew = true;
    };
    Vector4 padding;
    std::vector<Entry> entries;
    Rect rect; // as last reported
    bool isValid = false;
    uint32_t rootVersion = 0; // of the root's pose, as some graphics are cut in world space

    Rect OwnBox() const;
    void Update();
    void MoveBelow(); // graphics below look for their mask again
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
};

} // namespace Engine::UI
