#pragma once

namespace Engine {

// Bullet looks at each triangle alone, so that what slides over even ground stumbles over the edges between them. This turns such contacts
// to where the whole surface holds a body.
struct EdgeContacts {
    static void Install(); // for objects with `CF_CUSTOM_MATERIAL_CALLBACK`
};

} // namespace Engine
