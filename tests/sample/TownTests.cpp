#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "script/State.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct Walk : Play {
    Walk() {
        EXPECT_TRUE(Until([] { return !Log("[field]entered").empty(); }));
        Enter("Li");
        Client::GameRoot::Instance()->GetLuaState()->Run("require('game.sky').SetTime(480)", "noon"); // of a dry day
        EXPECT_TRUE(Until([] { return SceneObject::Find("Li"); }));
    }

    static Transform& Hero() { return *SceneObject::Find("Li")->transform; }

    void Tap(const Vector3& point) {
        const Vector3 pixel = Camera::Main()->WorldToScreenPoint(point);
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::Touch(0, phase, {pixel.x, pixel.y});
            Frames(1);
        }
    }
};

} // namespace

TEST(Sample, ATapLeavesAMarkWhereTheHeroGoes) {
    Walk walk;
    walk.Frames(5);
    const Vector3 goal = {3, 0, 0.5f};
    walk.Tap(goal);
    const SceneObject* mark = SceneObject::Find("mark(Clone)");
    ASSERT_TRUE(mark);
    EXPECT_LT(Maths::Distance(mark->transform->GetPosition(), goal), 0.1f);
    const MeshRenderer& ring = *mark->GetComponentInChildren<MeshRenderer>();
    EXPECT_FALSE(ring.forceRenderingOff);
    EXPECT_TRUE(walk.Until([&] { return Maths::Distance(Walk::Hero().GetPosition(), goal) < 0.1f; }));
    EXPECT_TRUE(walk.Until([&] { return ring.forceRenderingOff; }));
    EXPECT_EQ(walk.Errors(), std::vector<std::string>());
}
