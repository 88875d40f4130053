/*
 * Parses its text at the first use and compiles a kernel when that kernel is first asked for.
 * Nearly everything goes through Parsed, which also fills `kernels` in the order of the parsed
 * text, so one number serves both lists. Setters store values per kernel; Dispatch has Use compile
 * and bind, then starts the card.
 */
#include "engine/graphics/ComputeShader.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/shader/Prelude.h"
#include "engine/graphics/shader/ShaderProgram.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(ComputeShader) { type.Field("text", &ComputeShader::text); }

ComputeShader::ComputeShader() = default;
ComputeShader::ComputeShader(std::string text) : text(std::move(text)) { name = Parsed().name; }
// Defined here because the header merely declares ShaderText and ShaderProgram, and unique_ptr
// needs the full types to delete them.
ComputeShader::~ComputeShader() = default;

// Once parsed, the result stays, so a later change of `text` has no effect.
const ShaderText& ComputeShader::Parsed() {
    if (parsed) return *parsed;
    parsed = ShaderText::ParseOrLog(text, name);
    for (const ShaderText::Kernel& kernel : parsed->kernels) kernels.push_back({kernel.name, nullptr, false, {}});
    return *parsed;
}

int ComputeShader::GetKernelCount() { return static_cast<int>(Parsed().kernels.size()); }

int ComputeShader::FindKernel(std::string_view kernelName) {
    Parsed();
    const auto found = std::ranges::find(kernels, kernelName, &Kernel::name);
    if (found != kernels.end()) return static_cast<int>(found - kernels.begin());
    Debug::LogError("[ComputeShader]" + name + " has no kernel " + std::string(kernelName));
    return -1;
}

// Null for numbers out of range, among them the -1 of FindKernel, so the setters ignore a missing
// kernel.
ComputeShader::Kernel* ComputeShader::Find(int number) {
    Parsed();
    return number >= 0 && static_cast<size_t>(number) < kernels.size() ? &kernels[static_cast<size_t>(number)] : nullptr;
}

void ComputeShader::SetTexture(int kernel, PropertyName name, Texture* texture, int mip) {
    if (Kernel* found = Find(kernel)) found->values.SetTexture(name.id, texture, mip);
}

void ComputeShader::SetBuffer(int kernel, PropertyName name, GraphicsBuffer* buffer) {
    if (Kernel* found = Find(kernel)) found->values.SetBuffer(name.id, buffer);
}

ShaderProgram* ComputeShader::GetKernel(int number) {
    Kernel* kernel = Find(number);
    if (!kernel) return nullptr;
    // Marked before compiling, so that a kernel that fails is not compiled again at the next
    // dispatch.
    if (!std::exchange(kernel->isCompiled, true)) {
        const ShaderText::Kernel& source = parsed->kernels[static_cast<size_t>(number)];
        const ShaderProgram::Stage stage{GL_COMPUTE_SHADER, Prelude::Kernel(source.text)};
        kernel->program = ShaderProgram::Compile({&stage, 1}, *parsed, name + " " + source.name);
    }
    return kernel->program.get();
}

bool ComputeShader::Use(int number) {
    ShaderProgram* program = GetKernel(number);
    // From the narrowest to the widest: values of this kernel, of the whole shader, and the
    // globals. The index needs no check, as a program exists only for a valid number.
    if (program) program->Use({&kernels[static_cast<size_t>(number)].values, &values, &Device::globals});
    return program;
}

void ComputeShader::Dispatch(int kernel, int x, int y, int z) {
    // Counts below 1 end here, before anything is compiled; cast to unsigned, -1 would ask for
    // 4294967295 groups.
    if (x < 1 || y < 1 || z < 1 || !Use(kernel)) return;
    glDispatchCompute(static_cast<GLuint>(x), static_cast<GLuint>(y), static_cast<GLuint>(z));
    // OpenGL does not by itself make later commands wait for what shaders write to images and
    // buffers.
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

// The card reads the three counts from the buffer, so they are not checked here. `offset` is in
// bytes and has to be a multiple of 4.
void ComputeShader::Dispatch(int kernel, const GraphicsBuffer& arguments, uint32_t offset) {
    if (!Use(kernel)) return;
    glBindBuffer(GL_DISPATCH_INDIRECT_BUFFER, arguments.Handle());
    glDispatchComputeIndirect(static_cast<GLintptr>(offset));
    glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

} // namespace Engine
