#pragma once

#include "engine/graphics/shader/ShaderProperties.h"
#include "engine/object/Type.h"

namespace Engine {

class ShaderProgram;
struct ShaderText;

// Kernels that run on the card. Values stay until they are set again: numbers for all kernels, textures and buffers for one. A value that
// was never set comes from the globals.
class ComputeShader : public Object, public ShaderProperties {
    ENGINE_TYPE(ComputeShader, Object)

public:
    std::string text; // includes resolved

    ComputeShader();
    explicit ComputeShader(std::string text);
    ~ComputeShader() override;

    int FindKernel(std::string_view kernelName); // -1 if it is missing, which is logged
    int GetKernelCount();
    ShaderProgram* GetKernel(int kernel); // compiled when first needed; null if it does not compile

    using ShaderProperties::SetBuffer;
    using ShaderProperties::SetTexture;
    void SetTexture(int kernel, PropertyName name, Texture* texture, int mip = 0); // images see this level, samplers the whole texture
    void SetBuffer(int kernel, PropertyName name, GraphicsBuffer* buffer);

    // Runs the given number of thread groups. All later work sees what they wrote.
    void Dispatch(int kernel, int x, int y, int z);
    void Dispatch(int kernel, const GraphicsBuffer& arguments, uint32_t offset = 0); // 3 uint32

private:
    struct Kernel {
        std::string name;
        std::unique_ptr<ShaderProgram> program;
        bool isCompiled = false; // or was tried
        ShaderValues values;
    };
    std::unique_ptr<ShaderText> parsed; // from the first use on
    std::vector<Kernel> kernels;

    const ShaderText& Parsed();
    Kernel* Find(int number);
    bool Use(int number);
};

} // namespace Engine
