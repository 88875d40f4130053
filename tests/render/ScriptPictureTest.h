/*
 * Gives picture tests a Lua state, bound before it starts, through a ScriptTest whose empty body
 * lets it be a member.
 */
#pragma once

#include "binding/LuaBinder.h"
#include "script/ScriptTest.h"
#include "support/pictures/PictureTest.h"

namespace Engine {

struct ScriptState : ScriptTest {
    ScriptState() {
        Client::LuaBinder::Bind(*state);
        state->Start();
    }
    void TestBody() override {}
};

struct ScriptPictureTest : PictureTest {
    ScriptState scripts;
};

} // namespace Engine
