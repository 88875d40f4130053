#pragma once

#include "core/Singleton.h"
#include "engine/ui/canvas/Canvas.h"

namespace Client {

using namespace Engine;

// Something in a window that is sorted by a number of its own.
struct IOverrideOrder {
    virtual SceneObject* GetTarget() = 0; // its place in the hierarchy decides the order
    // May use the orders from the first to the last one. Returns how many beyond the first it has used.
    virtual int SetOverrideOrder(int order, int maxOrder) = 0;
    virtual bool SharesOrder() const { return false; } // with those of the same name on the same canvas

protected:
    ~IOverrideOrder() = default;
};

// Sorts all that has an order of its own in a window by the hierarchy. A window is a canvas with a scaler. It has a band of orders, which
// begins at its own.
class OverrideOrderGroupMgr : public Kestrom::Singleton<OverrideOrderGroupMgr> {
    ENGINE_TYPE(OverrideOrderGroupMgr, Kestrom::Singleton<OverrideOrderGroupMgr>)

public:
    int GetGroupCanvasOrderInterval() const { return interval; } // the width of a band
    void SetGroupCanvasOrderInterval(int groupCanvasOrderInterval);

    // Adds the item to the nearest window above, and removes it from any other. If it is there already, the window sorts again.
    Canvas* AddToGroup(IOverrideOrder& item);
    void RemoveFromGroup(IOverrideOrder& item);

    void Update(); // sorts where something has changed
    void OnGameStop();

private:
    struct Group {
        WeakRef<Canvas> canvas;
        int order; // when last looked at
        bool isDirty = true;
        std::vector<IOverrideOrder*> items, sorted; // the second: all in the window, as they stood when it was sorted
    };
    std::vector<Group> groups;
    uint32_t siblingVersion = 0; // when last looked at
    static constexpr int usualInterval = 60;
    int interval = usualInterval;

    void Refresh(Group& group) const;
};

} // namespace Client
