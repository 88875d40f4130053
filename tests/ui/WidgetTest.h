#pragma once

#include "engine/tween/TweenSystem.h"
#include "support/pictures/UiTest.h"

namespace Client {

using namespace Engine;

// Widgets on a small screen, some of which move by themselves.
struct WidgetTest : UiTest {
    Canvas& canvas = MakeCanvas();

    WidgetTest() {
        UseScreen(200, 120);
        Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
        Frame::At(Phase::Sweep, "ended tweens", &Tweening::TweenSystem::Sweep);
    }
    ~WidgetTest() override { Tweening::TweenSystem::Clear(); }
};

} // namespace Client
