/*
 * Records calls for the card as command objects and runs them later in the order they were
 * recorded. Most public methods pack their arguments into a lambda for `Record`, which puts it
 * into memory from `Take` and links it behind the last command; `Execute` walks that list and
 * leaves it as it is. Targets are looked up only when a command runs, because an earlier command
 * may create them, while materials go into a `RecordedSurface` at once. Lambdas may hold
 * references and point into lists copied by `Keep`, so `Clear` must destroy the commands before
 * their memory is used again.
 */
#include "engine/graphics/pipeline/CommandBuffer.h"

#include "engine/graphics/ComputeShader.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/pipeline/RecordedSurface.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/object/ForGood.h"
#include "engine/profiling/Profiler.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(CommandBuffer) {}

// Memory.

static auto& idle = ForGood<std::vector<Ref<CommandBuffer>>>();

// An idle buffer comes with the blocks it has already allocated, so recording into it can do
// without new memory.
Ref<CommandBuffer> CommandBuffer::Get(std::string_view name) {
    if (idle.empty()) idle.push_back(New<CommandBuffer>());
    Ref<CommandBuffer> buffer = std::move(idle.back());
    idle.pop_back();
    buffer->name = name;
    return buffer;
}

// Clears before storing, so references held by the commands are let go now and not while the
// buffer lies idle. Release once for each `Get`: a buffer stored twice would be handed to two
// callers.
void CommandBuffer::Release(const Ref<CommandBuffer>& buffer) {
    buffer->Clear();
    idle.push_back(buffer);
}

void CommandBuffer::Clear() {
    // Placement new made the commands, so their destructors are called by hand. The exchange reads
    // `next` before the command that holds it is destroyed.
    for (Command* command = first; command;) std::exchange(command, command->next)->~Command();
    first = last = nullptr;
    block = blockUsed = used = 0;
}

void* CommandBuffer::Take(size_t size) {
    // Rounds up to a multiple of 16, so each piece starts at such an offset in its block: 20 bytes
    // take 32.
    size = (size + 15) & ~size_t{15};
    while (block < blocks.size() && blockUsed + size > blocks[block].size) ++block, blockUsed = 0;
    if (block == blocks.size()) {
        // A request above `blockSize` gets a block of its own size; 100 matrices of 64 bytes make
        // one of 6400. The loop has set `blockUsed` to 0 when it ran past the last block, so the
        // new one is filled from its start. Growing `blocks` moves only the owning pointers, so
        // earlier commands stay where they are.
        const size_t wanted = std::max(size, blockSize);
        blocks.push_back({std::make_unique<std::byte[]>(wanted), wanted});
    }
    used += size;
    return blocks[block].bytes.get() + std::exchange(blockUsed, blockUsed + size);
}

// Each lambda gets a command type of its own, whose virtual destructor also destroys what the
// lambda has captured.
template <class F> void CommandBuffer::Record(F run) {
    struct Recorded final : Command {
        F run;
        explicit Recorded(F&& run) : run(std::move(run)) {}
        void Run() override { run(); }
    };
    Command* command = new (Take(sizeof(Recorded))) Recorded(std::move(run));
    (last ? last->next : first) = command;
    last = command;
}

// Nothing destroys these copies, as `Clear` only knows commands. So `T` must be a plain type that
// needs no destructor.
template <class T> std::span<const T> CommandBuffer::Keep(std::span<const T> list) {
    T* copy = static_cast<T*>(Take(list.size_bytes()));
    std::copy(list.begin(), list.end(), copy);
    return {copy, list.size()};
}

void CommandBuffer::Execute() const {
    // The outer name is put back at the end, so a buffer that runs inside another section doesn't
    // rename the rest of it.
    const std::string_view outer = std::exchange(Device::section, name);
    Profiler::BeginSample(name);
    for (Command* command = first; command; command = command->next) command->Run();
    Profiler::EndSample();
    Device::section = outer;
}

// Targets.

void CommandBuffer::SetTarget(const Target& color, LoadAction colorLoad, StoreAction colorStore, const Target& depth, LoadAction depthLoad,
                              StoreAction depthStore) {
    Record([=] { Targets::Bind(color, colorLoad, colorStore, depth, depthLoad, depthStore); });
}

void CommandBuffer::ClearTarget(bool depth, bool color, const Color& value, float depthValue) {
    // The order of the two flags changes here: `Device::Clear` takes color first.
    Record([=] { Device::Clear(color, depth, value, depthValue); });
}

void CommandBuffer::GetTemporary(PropertyName name, const RenderTextureDescriptor& descriptor, std::optional<FilterMode> filter,
                                 TextureLife life) {
    Record([=] { Targets::GetTemporary(name.id, descriptor, filter, life); });
}

void CommandBuffer::ReleaseTemporary(PropertyName name) {
    Record([=] { Targets::ReleaseTemporary(name.id); });
}

void CommandBuffer::Blit(const Target& source, const Target& target, Material* material, int pass, const Target& depth) {
    // Without a material, `pass` and `depth` have no effect.
    if (!material) return Record([=] { Targets::Copy(source, target); });
    Record([=, surface = RecordedSurface(*material, pass)] {
        ShaderValues own;
        static const int mainTexture = ShaderNames::Id("_MainTex");
        own.SetTexture(mainTexture, Targets::Find(source)); // before the target may become "what is bound"
        Targets::Bind(target, LoadAction::Load, StoreAction::Store, depth, LoadAction::Load, StoreAction::Store);
        surface.Submit({.geometry = Device::Quad(), .own = &own});
    });
}

// Draws.

void CommandBuffer::DrawMesh(Mesh& mesh, const Matrix4x4& matrix, Material& material, int subMesh, int pass, const PropertyBlock* block) {
    // The material and the block are taken now, but whether the mesh is there is tested when the
    // command runs.
    Record([=, mesh = Ref<Mesh>(&mesh), surface = RecordedSurface(material, pass, block)] {
        ObjectRecord record;
        ObjectData::FillAlone({&matrix, 1}, {&record, 1});
        if (mesh) surface.Submit({.geometry = mesh->GetGeometry(subMesh), .objects = {&record, 1}, .flipsFaces = matrix.Mirrors()});
    });
}

void CommandBuffer::DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass, std::span<const Matrix4x4> matrices,
                                      const PropertyBlock* block) {
    // Here -1 doesn't mean all passes as in `DrawMesh`; a negative pass records nothing.
    if (pass < 0 || matrices.empty()) return;
    // The caller's matrices may be gone when the buffer runs, so the command points to a copy in
    // the blocks.
    Record([=, mesh = Ref<Mesh>(&mesh), matrices = Keep(matrices), surface = RecordedSurface(material, pass, block)] {
        // Shared by all these commands to save allocations. The contents only have to last until
        // `Submit` returns, since the next run overwrites them.
        static std::vector<ObjectRecord> records;
        records.resize(matrices.size());
        ObjectData::FillAlone(matrices, records);
        if (mesh) surface.Submit({.geometry = mesh->GetGeometry(subMesh), .objects = records});
    });
}

// The matrices are already on the card and can't be examined here, so the caller has to tell
// whether they mirror.
void CommandBuffer::DrawMeshInstanced(Mesh& mesh, int subMesh, Material& material, int pass, GraphicsBuffer& objects, bool areMirrored,
                                      const PropertyBlock* block) {
    if (pass < 0) return;
    Record([=, mesh = Ref<Mesh>(&mesh), objects = Ref<GraphicsBuffer>(&objects), surface = RecordedSurface(material, pass, block)] {
        if (mesh && objects && objects->Handle())
            surface.Submit({.geometry = mesh->GetGeometry(subMesh), .kept = objects.Get(), .flipsFaces = areMirrored});
    });
}

void CommandBuffer::DrawMeshInstancedIndirect(Mesh& mesh, int subMesh, Material& material, int pass, GraphicsBuffer& arguments,
                                              uint32_t offset, const PropertyBlock* block) {
    if (pass < 0) return;
    Record([=, mesh = Ref<Mesh>(&mesh), arguments = Ref<GraphicsBuffer>(&arguments), surface = RecordedSurface(material, pass, block)] {
        if (mesh && arguments)
            surface.Submit({.geometry = mesh->GetGeometry(subMesh), .arguments = arguments.Get(), .argumentsOffset = offset});
    });
}

void CommandBuffer::DrawRenderers(const CullingResults& results, const DrawingSettings& drawing, const FilteringSettings& filtering) {
    // The capture copies the settings, but their tags are only spans over lists of the caller.
    // Both lists are therefore copied into the blocks, and the tags are replaced when the command
    // runs. That takes another copy of the settings, because captured values are const.
    Record([=, tags = PassTags(Keep(drawing.tags.all), Keep(drawing.tags.preferred))] {
        DrawingSettings kept = drawing;
        kept.tags = tags;
        RenderContext().DrawRenderers(results, kept, filtering);
    });
}

// Values.

void CommandBuffer::SetGlobalNumbers(int id, std::span<const float> numbers) {
    // The copy is needed even for one number: `SetGlobalFloat` passes the address of its own
    // parameter, which is gone once the call returns.
    Record([=, numbers = Keep(numbers)] { Device::globals.SetNumbers(id, numbers); });
}

void CommandBuffer::SetGlobalTexture(PropertyName name, const Target& texture) {
    Record([=] { Device::globals.SetTexture(name.id, Targets::Find(texture)); });
}

void CommandBuffer::SetGlobalBuffer(PropertyName name, GraphicsBuffer* buffer) {
    Record([name, buffer = Ref<GraphicsBuffer>(buffer)] { Device::globals.SetBuffer(name.id, buffer.Get()); });
}

void CommandBuffer::SetKeyword(PropertyName keyword, bool isOn) {
    Record([=] { Device::globals.SetKeyword(keyword.id, isOn); });
}

// Kernels.

void CommandBuffer::SetComputeNumbers(ComputeShader& shader, int id, std::span<const float> numbers) {
    // Sets the value on the shader itself when the command runs, so a `Dispatch` recorded later in
    // this buffer finds it, and one recorded earlier doesn't.
    Record([id, shader = Ref<ComputeShader>(&shader), numbers = Keep(numbers)] {
        if (shader) shader->SetFloatArray(id, numbers);
    });
}

void CommandBuffer::SetComputeTexture(ComputeShader& shader, int kernel, PropertyName name, const Target& texture, int mip) {
    Record([=, shader = Ref<ComputeShader>(&shader)] {
        if (shader) shader->SetTexture(kernel, name, Targets::Find(texture), mip);
    });
}

void CommandBuffer::SetComputeBuffer(ComputeShader& shader, int kernel, PropertyName name, GraphicsBuffer* buffer) {
    Record([=, shader = Ref<ComputeShader>(&shader), buffer = Ref<GraphicsBuffer>(buffer)] {
        if (shader) shader->SetBuffer(kernel, name, buffer.Get());
    });
}

void CommandBuffer::Dispatch(ComputeShader& shader, int kernel, int x, int y, int z) {
    Record([=, shader = Ref<ComputeShader>(&shader)] {
        if (shader) shader->Dispatch(kernel, x, y, z);
    });
}

void CommandBuffer::Dispatch(ComputeShader& shader, int kernel, GraphicsBuffer& arguments, uint32_t offset) {
    // Only the offset is fixed now. The group counts are read from the buffer when the command
    // runs, so earlier commands can still write them.
    Record([=, shader = Ref<ComputeShader>(&shader), arguments = Ref<GraphicsBuffer>(&arguments)] {
        if (shader && arguments) shader->Dispatch(kernel, *arguments, offset);
    });
}

void CommandBuffer::SetCounter(GraphicsBuffer& buffer, uint32_t value) {
    Record([value, buffer = Ref<GraphicsBuffer>(&buffer)] {
        if (buffer) buffer->SetCounter(value);
    });
}

void CommandBuffer::CopyCounter(GraphicsBuffer& from, GraphicsBuffer& to, uint32_t offset) {
    Record([offset, from = Ref<GraphicsBuffer>(&from), to = Ref<GraphicsBuffer>(&to)] {
        if (from && to) from->CopyCounter(*to, offset);
    });
}

void CommandBuffer::RequestReadback(GraphicsBuffer& buffer, std::function<void(const Readback&)> callback) {
    // The command keeps the callback, so each run of the buffer makes a new request with it.
    Record([buffer = Ref<GraphicsBuffer>(&buffer), callback = std::move(callback)] {
        if (buffer) Readback::Request(*buffer, callback);
    });
}

// State.

void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    Record([=] { Device::SetViewProjection(view, projection); });
}
void CommandBuffer::SetViewport(const Rect& pixels) {
    Record([=] { Device::SetViewport(pixels); });
}
void CommandBuffer::SetScissor(const Rect& pixels) {
    Record([=] { Device::SetScissor(pixels); });
}
void CommandBuffer::DisableScissor() {
    // An empty rectangle stands for no scissor.
    Record([] { Device::SetScissor({}); });
}
void CommandBuffer::SetInvertCulling(bool isInverted) {
    Record([=] { Device::SetInvertCulling(isInverted); });
}

} // namespace Engine
