/*
 * Checks compute shaders and graphics buffers against values worked out on the processor or by
 * hand. The longest test records a chain into one command buffer, in which a counter raised by a
 * kernel sizes both a later dispatch and a draw without passing through the processor. The others
 * cover what kernels read from global or unset values, and when readbacks answer. Results come
 * back either at once or through callbacks that run when NextFrame ends the frame, so what a
 * callback captures has to live until then.
 */
#include "engine/graphics/ComputeShader.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/geometry/Mesh.h"
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/device/GL.h"
#include "engine/graphics/pipeline/CommandBuffer.h"

namespace Engine {

struct ComputeTest : GraphicsTest {
    // T has to be as large as one element of the buffer, since GetCount gives elements and the
    // vector is filled as raw bytes.
    template <class T> static std::vector<T> Content(const GraphicsBuffer& buffer) {
        std::vector<T> content(static_cast<size_t>(buffer.GetCount()));
        buffer.GetData(std::as_writable_bytes(std::span(content)));
        return content;
    }
    // The order matters: the device completes its work, Present ends the frame, and then Finish
    // hands out the answers. Finish without a Present leaves callbacks waiting, as the readback
    // test expects.
    static void NextFrame() { // once the card has done everything
        glFinish();
        Device::Present();
        Readback::Finish();
    }
};

// Numbers that a test keeps: picked by a kernel, counted, processed by so many groups as are needed, drawn and read back. Each draws its
// value over a single pixel, which so gathers their sum.
TEST_F(ComputeTest, AppendedRecordsRunThroughIndirectWorkAsInAPlainLoop) {
    constexpr int count = 20000;
    const Ref<ComputeShader> shader = New<ComputeShader>(R"(@compute Test/Chain
layout(std430, binding = 1) buffer Kept { uint count; uint reserved[3]; uint kept[]; };
@kernel Pick
layout(local_size_x = 64) in;
layout(std430, binding = 0) readonly buffer Numbers { uint numbers[]; };
uniform int total;
uniform uint mask;
void main() {
    uint i = gl_GlobalInvocationID.x;
    if (int(i) < total && (numbers[i] & mask) == 0u) kept[atomicAdd(count, 1u)] = numbers[i];
}
@kernel Groups
layout(local_size_x = 1) in;
layout(std430, binding = 0) buffer Arguments { uint numbers[8]; };
void main() { numbers[0] = (numbers[7] + 63u) / 64u; numbers[1] = numbers[2] = 1u; }
@kernel Square
layout(local_size_x = 64) in;
layout(r32f, binding = 0) writeonly uniform highp image2D Result;
void main() {
    uint i = gl_GlobalInvocationID.x;
    if (i < count) imageStore(Result, ivec2(i % 128u, i / 128u), vec4(float(kept[i]) * float(kept[i])));
}
)");
    std::vector<uint32_t> numbers(count);
    double expected = 0;
    uint32_t expectedCount = 0, expectedSum = 0;
    for (uint32_t i = 0; i < count; ++i) {
        // 1000 is divisible by 4, so the result is a multiple of 4 exactly when i is. That leaves
        // 5000 of the 20000 numbers, which fit into the 128 * 128 = 16384 pixels that Square
        // writes.
        numbers[i] = i * 7919u % 1000u;
        if (numbers[i] % 4) continue;
        ++expectedCount;
        // The kept numbers sum to 2490000 and no square exceeds 996 * 996 = 992016. Both lie below
        // 2^24, up to which a float holds every whole number, so what the card gives can be
        // compared exactly.
        expectedSum += numbers[i];
        expected += static_cast<double>(numbers[i]) * numbers[i];
    }
    const Ref<GraphicsBuffer> source = New<GraphicsBuffer>(count, 4), kept = New<GraphicsBuffer>(count, 4, GraphicsBuffer::Kind::Append),
                              arguments = New<GraphicsBuffer>(8, 4, GraphicsBuffer::Kind::IndirectArguments);
    const Ref<RenderTexture> result = Target(128, 128, {.colorFormat = RenderTextureFormat::RFloat, .enableRandomWrite = true});
    source->SetData(std::as_bytes(std::span(numbers)));

    const Ref<Shader> adding = New<Shader>(R"(@shader Test/Adding
@pass Forward
@state blend 1 1 ztest 8 zwrite 0
@vertex
layout(std430, binding = 0) readonly buffer Kept { uint count; uint reserved[3]; uint kept[]; };
flat out float value;
void main() { value = float(kept[InstanceIndex]); gl_Position = vec4(Position.xy, 0.0, 1.0); }
@fragment
flat in float value;
out vec4 color;
void main() { color = vec4(value, 1.0, 0.0, 0.0); }
)");
    const Ref<Material> material = New<Material>(*adding);
    material->SetBuffer("Kept", kept.Get());
    const Ref<Mesh> triangle = New<Mesh>();
    triangle->SetVertices(std::vector<Vector3>{{-1, -1}, {-1, 3}, {3, -1}});
    triangle->SetTriangles(std::vector{0, 1, 2});
    const Ref<GraphicsBuffer> draw = New<GraphicsBuffer>(5, 4, GraphicsBuffer::Kind::IndirectArguments);
    // An indexed indirect draw takes index count, instance count, first index, base vertex and
    // first instance. Only the 3 indices are set here; the instance count is filled in by the
    // later copy to byte 4.
    draw->SetData(std::as_bytes(std::span<const uint32_t>(std::array<uint32_t, 5>{3})));
    const Ref<RenderTexture> sums = Target(1, 1, {.colorFormat = RenderTextureFormat::ARGBFloat});

    const Ref<CommandBuffer> work = CommandBuffer::Get("Chain");
    const int pick = shader->FindKernel("Pick"), groups = shader->FindKernel("Groups"), square = shader->FindKernel("Square");
    work->SetComputeInt(*shader, "total", count);
    work->SetComputeInt(*shader, "mask", 3);
    work->SetComputeBuffer(*shader, pick, "Numbers", source.Get());
    work->SetComputeBuffer(*shader, groups, "Arguments", arguments.Get());
    work->SetComputeTexture(*shader, square, "Result", Target::Of(*result));
    // The second value has to win: a counter left at 5 would put the first number into kept[5] and
    // make the count 5 too high.
    work->SetCounter(*kept, 5);
    work->SetCounter(*kept, 0);
    // Rounded up to 313 groups of 64, which is 20032 calls; the kernel's test against total turns
    // away the last 32.
    work->Dispatch(*shader, pick, (count + 63) / 64, 1, 1);
    // Byte 28 is numbers[7], where Groups finds the count. 5000 becomes (5000 + 63) / 64 = 79
    // groups, written to the first three elements that the indirect dispatch reads next.
    work->CopyCounter(*kept, *arguments, 28);
    work->Dispatch(*shader, groups, 1, 1, 1);
    work->Dispatch(*shader, square, *arguments);
    work->CopyCounter(*kept, *draw, 4);
    work->SetTarget(Target::Of(*sums));
    work->DrawMeshInstancedIndirect(*triangle, 0, *material, 0, *draw);
    std::vector<uint32_t> answer;
    work->RequestReadback(*arguments, [&](const Readback& readback) {
        const auto* numbers = reinterpret_cast<const uint32_t*>(readback.data.data());
        answer.assign(numbers, numbers + 8);
    });
    work->SetCounter(*kept, 7); // too late for all before
    // Set on the shader itself and without a kernel, after the dispatches were recorded. It has to
    // come before Execute, where they look it up.
    shader->SetBuffer("Kept", kept.Get());
    work->Execute();
    CommandBuffer::Release(work);

    NextFrame();
    EXPECT_EQ(answer, (std::vector<uint32_t>{(expectedCount + 63) / 64, 1, 1, 0, 0, 0, 0, expectedCount}));
    double sum = 0;
    for (const Color& pixel : result->OnCard().Read(0, {.width = 128, .height = 128})) sum += pixel.r;
    EXPECT_EQ(sum, expected);
    const Color drawn = sums->OnCard().Read(0, {})[0];
    EXPECT_EQ(static_cast<uint32_t>(drawn.g), expectedCount);
    EXPECT_EQ(static_cast<uint32_t>(drawn.r), expectedSum);
}

TEST_F(ComputeTest, KernelsReadGlobalsAndWhatIsMissingIsZero) {
    const Ref<ComputeShader> shader = New<ComputeShader>(R"(@compute Test/Globals
@kernel Main
layout(local_size_x = 1) in;
layout(std430, binding = 0) buffer Result { float result[4]; };
layout(std430, binding = 1) readonly buffer Missing { float missing[64]; };
layout(std140) uniform Constants { vec4 unused; vec4 constant; };
uniform float _Global;
uniform ivec2 _Pair;
void main() { result[0] = _Global; result[1] = missing[63]; result[2] = constant.y; result[3] = float(_Pair.x * 10 + _Pair.y); }
)");
    const Ref<GraphicsBuffer> result = New<GraphicsBuffer>(4, 4), constants = New<GraphicsBuffer>(2, 16, GraphicsBuffer::Kind::Constant);
    const Vector4 values[] = {{1, 2, 3, 4}, {5, 6, 7, 8}};
    constants->SetData(std::as_bytes(std::span(values)));
    shader->SetBuffer(0, "Result", result.Get());
    Shader::Globals().SetFloat("_Global", 0.25f);
    Shader::Globals().SetVector("_Pair", {3, 4, 0, 0});
    shader->Dispatch(0, 1, 1, 1);
    // The float vector fills an ivec2 as whole numbers, 3 * 10 + 4 = 34. The unbound buffer and
    // the unset constants read 0.
    EXPECT_EQ(Content<float>(*result), (std::vector<float>{0.25f, 0, 0, 34}));
    shader->SetConstantBuffer("Constants", constants.Get(), 0, 32);
    shader->Dispatch(0, 1, 1, 1);
    EXPECT_EQ(Content<float>(*result)[2], 6);

    const Ref<ComputeShader> painting = New<ComputeShader>(R"(@compute Test/Painting
@kernel Main
layout(local_size_x = 1) in;
layout(rgba8, binding = 0) writeonly uniform highp image2D Picture;
void main() { imageStore(Picture, ivec2(0), vec4(1)); }
)");
    const Ref<RenderTexture> picture = Target(1, 1, {.enableRandomWrite = true});
    painting->SetTexture(0, "Picture", picture.Get());
    painting->Dispatch(0, 1, 1, 1);
    EXPECT_EQ(Pixel(*picture, 0, 0).r, 255);
    // Clearing first makes the last check tell: a kernel that still wrote would bring 255 back.
    Device::Clear(true, false);
    EXPECT_EQ(Pixel(*picture, 0, 0).r, 0);
    painting->SetTexture(0, "Picture", nullptr);
    painting->Dispatch(0, 1, 1, 1);
    EXPECT_EQ(Pixel(*picture, 0, 0).r, 0) << "it is painted no more";

    EXPECT_EQ(shader->FindKernel("Mian"), -1);
    ASSERT_EQ(complaints.size(), 1u);
    complaints.clear();
    shader->Dispatch(-1, 1, 1, 1);
}

TEST_F(ComputeTest, ReadbackAnswersInALaterFrameWithWhatWasThere) {
    const Ref<GraphicsBuffer> buffer = New<GraphicsBuffer>(2, 4), released = New<GraphicsBuffer>(2, 4);
    const auto set = [&](uint32_t value) {
        const uint32_t values[] = {value, value + 1};
        buffer->SetData(std::as_bytes(std::span(values)));
    };
    std::vector<uint32_t> answers;
    int errors = 0;
    set(10);
    // The callback asks again from within, and that answer must wait for yet another frame. 11 is
    // the content at the time of the request, before set(20) made it 21, and 8 is the size in
    // bytes.
    Readback::Request(*buffer, [&](const Readback& readback) {
        answers.push_back(reinterpret_cast<const uint32_t*>(readback.data.data())[1]);
        if (answers.size() == 1)
            Readback::Request(*buffer, [&](const Readback& next) { answers.push_back(static_cast<uint32_t>(next.data.size())); });
    });
    Readback::Request(*released, [&](const Readback& readback) { errors += readback.done && readback.hasError; });
    set(20);
    // A buffer released while its request waits still gets its callback, once, with done and
    // hasError both set.
    released->Release();
    Readback::Finish();
    EXPECT_TRUE(answers.empty()) << "in the same frame";
    NextFrame();
    EXPECT_EQ(answers, (std::vector<uint32_t>{11}));
    NextFrame();
    EXPECT_EQ(answers, (std::vector<uint32_t>{11, 8}));
    EXPECT_EQ(errors, 1);
}

} // namespace Engine
