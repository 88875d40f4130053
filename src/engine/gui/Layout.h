#pragma once

#include "engine/gui/LongText.h"
#include "engine/gui/Style.h"

#include <memory>

namespace Engine::Gui {

// The size that a control asks for along one axis, and the place that it gets, from the inner corner of its window.
struct Side {
    float least = 0, wanted = 0, most = INFINITY;
    bool grows = false;
    float start = 0, size = 0;

    void Apply(const Look::Wish& wish);
};

// A control or a group of the last pass. It is the same one in the next pass if it has the same group, kind and place among its kind.
struct Node {
    enum class Kind : uint8_t { Space, Stretch, Label, Button, Toggle, Field, Slider, Group, Scroll, Area, Count };

    const Kind kind;
    const int id; // and the next two, for parts of it
    std::array<Side, 2> sides;
    std::array<Look::Wish, 2> wishes; // of a group
    RectOffset margin, edges;         // `edges` are kept free inside a group
    bool isRow = false;               // of a group: its children stand side by side
    bool hasEdges = false;            // of a group: it has some of its own, instead of passing on the margins of its children
    bool isFree = false;              // stands where the code says
    bool isPlaced = false;
    int waits = 0; // of a scroll view: passes for which its position has lain beyond its end
    TextGenerator text;
    LongText longText; // in its place
    std::vector<std::unique_ptr<Node>> children;

    explicit Node(Kind kind) : kind(kind), id(lastId += 3) {}

    void BeginPass();
    Node& Next(Kind wanted); // child
    void EndPass();          // asks for what its children need
    void Place();            // them, once its own place is known

    Rect GetRect() const { return {sides[0].start, sides[1].start, sides[0].size, sides[1].size}; }
    void SetRect(const Rect& rect);

private:
    static inline int lastId = 0;
    std::vector<std::unique_ptr<Node>> former;
    std::array<size_t, static_cast<size_t>(Kind::Count)> found = {}; // among the former children, by kind

    float SumGaps(int axis) const;
    void ShareOut(int axis, float free) const;
};

} // namespace Engine::Gui
