/*
 * Sets up a scene with depth for whatever picture fixture is passed as Base, which must offer the
 * screen, sky, camera, sun and object helpers called here.
 */
#pragma once

#include "support/pictures/PipelineTest.h"

namespace SrpEngine {

// Houses that stand ever farther away, and the camera that sees them.
template <class Base> struct Valley : Base {
    Camera* camera = nullptr;

    Valley() {
        Base::UseScreen(192, 128);
        Base::UseSky();
        camera = &Base::MakeCamera({0, 6, -12}, {0, 3, 20});
        camera->sceneObject->tag = "MainCamera";
        Base::MakeSun({0.5f, -1, 1});
        Base::MakeThing(PrimitiveType::Plane, {}, {0.3f, 0.5f, 0.2f, 1}).transform->SetLocalScale({20, 1, 20});
        // The houses alternate between x = -5 and x = 5 and stand 12 apart, from z = 0 to z = 60.
        // They are 6 high around y = 3, so they stand on the ground.
        for (int i = 0; i < 6; ++i) {
            SceneObject& house = Base::MakeThing(PrimitiveType::Cube, {static_cast<float>(i % 2 * 10 - 5), 3, static_cast<float>(i * 12)},
                                                 {0.9f, 0.4f, 0.3f, 1});
            house.transform->SetLocalScale({4, 6, 4});
        }
    }
};

} // namespace SrpEngine
