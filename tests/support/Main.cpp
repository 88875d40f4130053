#include "engine/object/Type.h"

#include <gtest/gtest.h>

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    Engine::Type::Seal();
    return RUN_ALL_TESTS();
}
