#pragma once

namespace Engine {

// Bullet looks at each triangle alone, so bodies that slide over even ground stumble over the edges between triangles. This gives such
// contacts the direction in which the whole surface would push.
struct EdgeContacts {
    static void Install(); // for objects with `CF_CUSTOM_MATERIAL_CALLBACK`
};

} // namespace Engine
