#pragma once

namespace Engine {

// Which areas begin to overlap: see `TriggerReceiver2D`.
struct Contacts2D {
    static void Step();
};

} // namespace Engine
