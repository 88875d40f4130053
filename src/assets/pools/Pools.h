#pragma once

namespace Kestrom {

// All pools, and the queues that make instances.
struct Pools {
    static void Step();   // once a frame
    static void Forget(); // what belongs to a game that ends
};

} // namespace Kestrom
