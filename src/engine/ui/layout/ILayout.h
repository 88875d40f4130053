#pragma once

namespace Engine::UI {

// Says how large its object would like to be. -1 means that it doesn't care.
struct ILayoutElement {
    virtual void CalculateLayoutInputHorizontal() {}
    virtual void CalculateLayoutInputVertical() {}
    virtual float GetMinWidth() { return -1; }
    virtual float GetPreferredWidth() { return -1; }
    virtual float GetFlexibleWidth() { return -1; }
    virtual float GetMinHeight() { return -1; }
    virtual float GetPreferredHeight() { return -1; }
    virtual float GetFlexibleHeight() { return -1; }
    virtual int GetLayoutPriority() { return 0; }

protected:
    ~ILayoutElement() = default;
};

// Sets sizes and places: those of its children or, if it sizes itself, of its own object.
struct ILayoutController {
    virtual void SetLayoutHorizontal() = 0;
    virtual void SetLayoutVertical() = 0;
    virtual bool SizesItself() const { return false; }

protected:
    ~ILayoutController() = default;
};

} // namespace Engine::UI
