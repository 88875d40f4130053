/*
 * Replaces the program's global new and delete with counting ones and demands that a settled scene
 * draws without allocating. The scene mixes sky, two lights, a hundred solids and a line, so that
 * many parts of the renderer take part.
 */
#include "PictureTest.h"

#include "engine/graphics/renderers/LineRenderer.h"

#include <cstdlib>
#include <new>

#ifndef __SANITIZE_ADDRESS__

// Counts what this thread asks for.
static thread_local size_t allocations = 0;

// The count is kept per thread, so work on other threads does not disturb it.
void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Engine {

struct AllocationTest : PictureTest {};

TEST_F(AllocationTest, ASteadyFrameAllocatesNothing) {
    UseSky();
    MakeCamera({0, 8, -20}, {});
    MakeSun({1, -2, 1});
    Light& lamp = MakeSun(Vector3::forward);
    lamp.type = LightType::Point;
    for (int i = 0; i < 100; ++i)
        MakeThing(i % 2 ? PrimitiveType::Cube : PrimitiveType::Capsule, {static_cast<float>(i % 10) - 5, 0, static_cast<float>(i / 10)});
    auto& line = *SceneObject::Make("Line")->AddComponent<LineRenderer>();
    line.SetSharedMaterial(New<Material>(*Shader::Find("effects/Effect")).Get());
    line.SetPositionCount(9);
    // Caches and buffers may grow during these frames; only the ten after them are measured.
    for (int i = 0; i < 20; ++i) Frame::Run();
    const size_t before = allocations;
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_EQ(allocations - before, 0u);
}

} // namespace Engine

#endif
