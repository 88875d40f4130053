#pragma once

#include <cstdint>
#include <utility>

struct lua_State;

namespace Script {

// One use of a script function or table that native code keeps. The same value has the same number while it is in use. The reference is
// empty after its state is closed.
class Reference {
public:
    Reference() = default;
    Reference(lua_State* state, int at);
    Reference(const Reference& other);
    Reference(Reference&& other) noexcept : number(std::exchange(other.number, 0)), life(other.life) {}
    ~Reference();
    Reference& operator=(Reference other) noexcept {
        std::swap(number, other.number);
        std::swap(life, other.life);
        return *this;
    }

    explicit operator bool() const { return number && life == currentLife; }
    bool operator==(const Reference& other) const { return Number() == other.Number(); }
    int Number() const { return *this ? number : 0; }
    bool IsFromClosedState() const { return number && life != currentLife; }
    void Push(lua_State* state) const; // nil when empty

    static int CountInUse();
    static bool IsStateOpen() { return isOpen; }

private:
    friend struct References;
    int number = 0;
    uint32_t life = 0;
    static inline uint32_t currentLife = 0; // counts the states; 0 = none yet
    static inline bool isOpen = false;
};

} // namespace Script
