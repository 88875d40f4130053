#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/device/Readback.h"
#include "engine/graphics/pipeline/Target.h"

namespace Engine {

class ComputeShader;
class CullingResults;
class Material;
class Mesh;
struct DrawingSettings;
struct FilteringSettings;

// Work for the card, recorded once and run as often as wanted. What is drawn keeps its material and block as they were when it was
// recorded; globals count when it runs.
class CommandBuffer : public Sys::Object {
    ENGINE_TYPE(CommandBuffer, Sys::Object)

public:
    std::string name; // also that of its section in the profiler

    static Ref<CommandBuffer> Get(std::string_view name);  // an empty one
    static void Release(const Ref<CommandBuffer>& buffer); // for later calls of `Get`
    ~CommandBuffer() override { Clear(); }

    void Execute() const; // what it holds stays
    void Clear();
    size_t SizeInBytes() const { return used; }

    // Binds the texture with its own depth buffer, if it has one. The viewport becomes all of it, or the camera's part. What is not loaded
    // or not stored is undefined.
    void SetTarget(const Target& color, LoadAction load = LoadAction::Load, StoreAction store = StoreAction::Store) {
        SetTarget(color, load, store, color, load, store);
    }
    void SetTarget(const Target& color, LoadAction colorLoad, StoreAction colorStore, const Target& depth, LoadAction depthLoad,
                   StoreAction depthStore);
    void ClearTarget(bool depth, bool color, const Color& value, float depthValue = 1); // within the scissor
    // Draws over the whole target, which stays bound. `_MainTex` is the source. Without a material it makes a scaled copy, also of depth.
    // Pass -1 means all passes.
    void Blit(const Target& source, const Target& target, Material* material = nullptr, int pass = -1,
              const Target& depth = Target::None());
    void GetTemporary(PropertyName name, const RenderTextureDescriptor& descriptor, std::optional<FilterMode> filter = {},
                      TextureLife life = TextureLife::Camera);
    void ReleaseTemporary(PropertyName name);

    void DrawMesh(Mesh& mesh, const Matrix4x4& matrix, Material& material, int subMesh = 0, int pass = -1,
                  const PropertyBlock* block = nullptr);
    void DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass, std::span<const Matrix4x4> matrices,
                           const PropertyBlock* block = nullptr);
    // Draws objects that `ObjectData::Keep` has put on the card, so a frame costs no more than the draw.
    void DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass, GraphicsBuffer& objects, bool areMirrored,
                           const PropertyBlock* block = nullptr);
    // `arguments` holds 5 uint32: indices, instances, first index, base vertex, 0.
    void DrawMeshInstancedIndirect(Mesh& mesh, int subMesh, Material& material, int pass, GraphicsBuffer& arguments, uint32_t offset = 0,
                                   const PropertyBlock* block = nullptr);

    // Draws what a camera sees. The buffer must run before the frame ends. See `RenderContext`.
    void DrawRenderers(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering);

    void SetGlobalFloat(PropertyName name, float value) { SetGlobalNumbers(name.id, {&value, 1}); }
    void SetGlobalInt(PropertyName name, int value) { SetGlobalFloat(name, static_cast<float>(value)); }
    void SetGlobalVector(PropertyName name, const Vector4& value) { SetGlobalNumbers(name.id, {&value.x, 4}); }
    void SetGlobalColor(PropertyName name, const Color& value) { SetGlobalNumbers(name.id, {&value.r, 4}); }
    void SetGlobalMatrix(PropertyName name, const Matrix4x4& value) { SetGlobalNumbers(name.id, value.values); }
    void SetGlobalVectorArray(PropertyName name, std::span<const Vector4> values) { SetGlobalNumbers(name.id, NumbersOf(values)); }
    void SetGlobalTexture(PropertyName name, const Target& texture);
    void SetGlobalBuffer(PropertyName name, GraphicsBuffer* buffer);
    void SetKeyword(PropertyName keyword, bool isOn);

    // Kernels. What is set stays with the shader.
    void SetComputeFloat(ComputeShader& shader, PropertyName name, float value) { SetComputeNumbers(shader, name.id, {&value, 1}); }
    void SetComputeInt(ComputeShader& shader, PropertyName name, int value) { SetComputeFloat(shader, name, static_cast<float>(value)); }
    void SetComputeVector(ComputeShader& shader, PropertyName name, const Vector4& value) {
        SetComputeNumbers(shader, name.id, {&value.x, 4});
    }
    void SetComputeVectorArray(ComputeShader& shader, PropertyName name, std::span<const Vector4> values) {
        SetComputeNumbers(shader, name.id, NumbersOf(values));
    }
    void SetComputeMatrix(ComputeShader& shader, PropertyName name, const Matrix4x4& value) {
        SetComputeNumbers(shader, name.id, value.values);
    }
    void SetComputeTexture(ComputeShader& shader, int kernel, PropertyName name, const Target& texture, int mip = 0);
    void SetComputeBuffer(ComputeShader& shader, int kernel, PropertyName name, GraphicsBuffer* buffer);
    void Dispatch(ComputeShader& shader, int kernel, int x, int y, int z);
    void Dispatch(ComputeShader& shader, int kernel, GraphicsBuffer& arguments, uint32_t offset = 0); // 3 uint32
    void SetCounter(GraphicsBuffer& buffer, uint32_t value);
    void CopyCounter(GraphicsBuffer& from, GraphicsBuffer& to, uint32_t offset);
    void RequestReadback(GraphicsBuffer& buffer, std::function<void(const Readback&)> callback); // see `Readback::Request`

    // These hold for all later draws until they are set again.
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);
    void SetViewport(const Rect& pixels);
    void SetScissor(const Rect& pixels);
    void DisableScissor();
    void SetInvertCulling(bool isInverted);

private:
    struct Command {
        Command* next = nullptr;
        virtual ~Command() = default;
        virtual void Run() = 0;
    };
    static constexpr size_t blockSize = 4096;
    struct Block {
        std::unique_ptr<std::byte[]> bytes;
        size_t size;
    };

    // Commands lie one behind the other in blocks that are used again.
    std::vector<Block> blocks;
    size_t block = 0, blockUsed = 0, used = 0;
    Command* first = nullptr;
    Command* last = nullptr;

    void* Take(size_t size);
    template <class F> void Record(F run);
    template <class T> std::span<const T> Keep(std::span<const T> list); // a copy that lives as long as the commands
    template <class T> static std::span<const float> NumbersOf(std::span<const T> list) {
        return {reinterpret_cast<const float*>(list.data()), list.size_bytes() / sizeof(float)};
    }
    void SetGlobalNumbers(int id, std::span<const float> numbers);
    void SetComputeNumbers(ComputeShader& shader, int id, std::span<const float> numbers);
};

} // namespace Engine
