#pragma once

#include "engine/navigation/Jumps.h"

namespace Engine::AI {

// Finds short ways over strips and jumps.
class PathSearch {
public:
    // Appends the corners of the way. If there is none, it leads to the place nearest to the target, and the answer is false.
    bool Run(const Spot& from, const Spot& to, int mask, const Jumps& jumps, std::vector<Vector3>& corners);

private:
    // An entry into a strip.
    struct Node {
        Spot spot;
        uint32_t previous;
        float cost;
        Vector2 left, right;  // ends of the passage
        const Jump* jump;     // taken instead of a passage; else null
        uint32_t earlier = 0; // another entry into the same strip
        float total = 0;      // cost of the whole way at the least
    };
    struct Passage {
        Vector2 left, right;
        Spot beyond;
    };
    struct Bend {
        Spot spot;
        float cost; // from the one before
    };
    std::vector<Node> nodes;
    std::vector<std::pair<float, uint32_t>> open; // totals and nodes, as a heap with the least on top
    std::vector<uint32_t> way;
    std::vector<Passage> passages;
    std::vector<Bend> bends;

    uint32_t Search(const Spot& from, const Spot& to, int mask, const Jumps& jumps);
    void Visit(Node node, const Spot& to);
    uint32_t FindNearest(Spot& to) const;
    void PullTight(const Spot& from, const Spot& to, int mask, std::vector<Vector3>& corners);
    void AddBend(const Spot& spot, int mask);
};

} // namespace Engine::AI
