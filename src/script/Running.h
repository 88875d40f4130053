#pragma once

struct lua_State;

namespace Script {

struct Member;

// The coroutine that runs now, or ran last. Calls from native code use it, so that tracebacks are complete.
class Running {
public:
    Member* plain = nullptr; // the plain member that compiled Lua is calling. Until it returns, nobody can use the state

    bool IsOpen() const { return state; }
    operator lua_State*() const {
        if (plain) [[unlikely]]
            RaiseNotPlain();
        return state;
    }
    Running& operator=(lua_State* now) {
        state = now;
        return *this;
    }

private:
    lua_State* state = nullptr;

    [[noreturn]] void RaiseNotPlain() const;
};
extern Running running;

} // namespace Script
