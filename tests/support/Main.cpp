#include "engine/object/Type.h"

#include <gtest/gtest.h>

// The sanitizers' runtime of g++ 12 guesses where the thread-local variables of a library loaded late lie (the graphics driver is
// one), sometimes wrongly, and then crashes as it looks for leaks. Without the guess it finds them as it finds any other memory.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    Engine::Type::Seal();
    return RUN_ALL_TESTS();
}
