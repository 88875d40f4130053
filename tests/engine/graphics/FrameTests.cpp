#include "support/pictures/PictureTest.h"

#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"

namespace Engine {

struct FrameTest : PictureTest {};

TEST_F(FrameTest, ALitCubeUnderASky) {
    UseScreen(320, 240);
    UseSky();
    MakeCamera({2, 2, -4}, {0, 0.5f, 0});
    MakeSun({-1, -2, 1.5f});
    MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1});
    MakeThing(PrimitiveType::Cube, {0, 0.5f, 0}, {0.9f, 0.5f, 0.2f, 1});
    MakeThing(PrimitiveType::Capsule, {1.5f, 1, 1}, {0.4f, 0.5f, 0.9f, 1});
    Frame::Run();
    ExpectPicture("cube");
}

} // namespace Engine
