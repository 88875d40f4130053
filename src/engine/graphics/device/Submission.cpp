/*
 * Turns a list of draws into OpenGL calls. `Run` first brings the values of camera and frame up to
 * date in uniform binding 1, then gathers the objects' records in a `Block`, which uploads them
 * together to binding 0 and issues a call for each piece. Draws with kept records use their own
 * buffer instead and are issued at once. The program and its values are looked up again only when
 * a draw differs from the last one, so draws that share them are cheaper next to each other.
 */
#include "engine/graphics/device/Submission.h"

#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/graphics/shader/Prelude.h"
#include "engine/graphics/shader/ShaderPass.h"

#include <algorithm>
#include <cstring>

namespace Engine {

namespace {

constexpr size_t largestStep = 256; // between offsets in uniform buffers, on any device
constexpr size_t blockSize = Prelude::mostObjects * sizeof(ObjectRecord);
// `AddKept` binds a buffer at multiples of the block's size, which must therefore be valid
// offsets.
static_assert(blockSize % largestStep == 0);

// The bytes need to last only until the draws of their block are issued, so the buffer may start
// over between blocks.
StreamBuffer records(GL_UNIFORM_BUFFER, StreamBuffer::Life::NextDraw, 4 << 20);
StreamBuffer views(GL_UNIFORM_BUFFER, StreamBuffer::Life::NextDraw, 256 << 10);
const Draw* currentDraw = nullptr;

// The camera's and the frame's values, which every pass finds. They are globals like others, so that kernels can read them, too.
class ViewValues {
public:
    // Checks twice before it uploads: the version tells cheaply that no global has changed, and
    // the comparison of the numbers sorts out changes to other globals. In both cases the range
    // bound earlier stays in use.
    void Update() {
        if (std::exchange(version, Device::globals.Version()) == Device::globals.Version()) return;
        static const std::vector<int> ids = [] {
            std::vector<int> list;
            for (const char* name : {"MatrixV", "MatrixP", "MatrixVP", "MatrixInvV", "MatrixInvP", "MatrixInvVP", "_WorldSpaceCameraPos",
                                     "CameraParams", "_ScreenParams", "Time", "FogColor", "FogParams"})
                list.push_back(ShaderNames::Id(name));
            return list;
        }();
        // Six matrices and six vectors make 120 numbers. They start as zeros, so a value that is
        // missing or too short is filled up with zeros.
        std::array<float, 6 * 16 + 6 * 4> now{};
        for (size_t i = 0, offset = 0; i < ids.size(); ++i) {
            // Relies on the list above naming the matrices first. The first vector thus begins at
            // number 96.
            const size_t size = i < 6 ? 16 : 4;
            const std::span<const float> value = Device::globals.Numbers(ids[i]);
            std::copy_n(value.begin(), std::min(value.size(), size), now.begin() + static_cast<ptrdiff_t>(offset));
            offset += size;
        }
        if (isKnown && now == known) return;
        isKnown = true, known = now;
        const uint32_t offset = views.Add(std::as_bytes(std::span(now)), largestStep);
        glBindBufferRange(GL_UNIFORM_BUFFER, 1, views.Handle(), offset, sizeof(now));
    }

private:
    uint64_t version = UINT64_MAX;
    bool isKnown = false;
    std::array<float, 6 * 16 + 6 * 4> known;
} viewValues;

// A run of a draw's objects whose records lie in the block.
struct Piece {
    const Draw* draw;
    uint32_t firstRecord, first, count;
};

// Collects objects until the block is full, then draws them.
class Block {
public:
    explicit Block(bool invertsCulling) : invertsCulling(invertsCulling) {}
    ~Block() { currentDraw = nullptr; }

    // Splits a draw that does not fit. If a block held 100 records and 90 were used, a draw of 30
    // objects would give a piece of 10, a flush, and a piece of 20 whose `first` is 10.
    void Add(const Draw& draw) {
        // A draw without objects is drawn once, with a default record.
        static const ObjectRecord origin;
        const std::span<const ObjectRecord> objects = draw.objects.empty() ? std::span(&origin, 1) : draw.objects;
        for (size_t first = 0; first < objects.size();) {
            if (used == Prelude::mostObjects) Flush();
            const size_t count = std::min(objects.size() - first, Prelude::mostObjects - used);
            std::copy_n(&objects[first], count, &staged[used]);
            // Changes the staged copies, so the caller's records stay as they are. The index
            // counts within the whole draw, not within the piece.
            if (draw.block && !draw.block->IsEmpty())
                for (size_t i = 0; i < count; ++i) Submission::Override(staged[used + i], *draw.block, first + i);
            // Cannot overflow: each piece has at least one record, and there is room for as many
            // pieces as records.
            pieces[pieceCount++] = {&draw, static_cast<uint32_t>(used), static_cast<uint32_t>(first), static_cast<uint32_t>(count)};
            used += count;
            first += count;
        }
    }

    void AddKept(const Draw& draw) {
        // What was gathered before must be drawn first, or the order of the draws would change.
        Flush();
        const auto end = static_cast<uint32_t>(draw.kept->GetCount());
        for (uint32_t first = 0, count; first < end; first += count) {
            count = std::min(end - first, uint32_t{Prelude::mostObjects});
            glBindBufferRange(GL_UNIFORM_BUFFER, 0, draw.kept->Handle(), first * GLintptr{sizeof(ObjectRecord)}, blockSize);
            // The range already begins at this part's first object, so its record is number 0 in
            // the block.
            Issue({&draw, 0, first, count});
        }
    }

    void Flush() {
        if (!used) return;
        const std::span bytes = std::as_bytes(std::span(staged)).first(used * sizeof(ObjectRecord));
        // The whole block gets bound even if few records are used, so that much memory must lie
        // behind the offset.
        const uint32_t offset = records.Add(bytes, largestStep, blockSize);
        glBindBufferRange(GL_UNIFORM_BUFFER, 0, records.Handle(), offset, blockSize);
        for (size_t i = 0; i < pieceCount; ++i) Issue(pieces[i]);
        used = pieceCount = 0;
    }

private:
    // Shared by all blocks, so only one may gather objects at a time.
    static inline std::array<ObjectRecord, Prelude::mostObjects> staged;
    static inline std::array<Piece, Prelude::mostObjects> pieces;
    size_t used = 0, pieceCount = 0;
    const bool invertsCulling;
    // From the last draw: if the next one has the same, its values need no new look.
    const ShaderPass* pass = nullptr;
    // Compared by address, not by content: values must not change between the draws of one run.
    std::array<const ShaderValues*, 4> sets{};
    bool followsBones = false;
    ShaderProgram* program = nullptr;

    void Issue(const Piece& piece) {
        const Draw& draw = *piece.draw;
        // Set before `Prepare`, so that `Current` already returns this draw while its program is
        // chosen and filled.
        currentDraw = &draw;
        Prepare(draw);
        if (!program) return;
        if (draw.depthWrite || draw.depthTest) {
            // A copy, so that the draw's depth settings do not reach the program's own state.
            PassState state = program->State();
            if (draw.depthWrite) state[StatePart::DepthWrite] = *draw.depthWrite;
            if (draw.depthTest) state[StatePart::DepthTest] = static_cast<float>(*draw.depthTest);
            // Two reversals cancel out: a draw that flips its faces within a run that inverts
            // culling is culled as usual.
            CardState::Apply(state, draw.flipsFaces != invertsCulling);
        } else
            CardState::Apply(program->State(), draw.flipsFaces != invertsCulling);
        CardState::BindVertexArray(draw.geometry.vertexArray);
        program->SetObjectStart(
            Prelude::Start(static_cast<int>(piece.firstRecord), draw.arguments != nullptr, static_cast<int>(piece.first)));
        Call(draw, piece.count);
    }

    void Prepare(const Draw& draw) {
        const std::array now = {draw.own, draw.block, draw.surroundings, draw.material};
        if (draw.pass == pass && now == sets && draw.geometry.followsBones == followsBones) return;
        pass = draw.pass, sets = now, followsBones = draw.geometry.followsBones;
        static const int indirect = ShaderNames::Id("INDIRECT");
        const ShaderProgram::Sources sources = {draw.own, draw.block, draw.surroundings, draw.material, &pass->defaults, &Device::globals};
        program = draw.pass->Variant(pass->KeywordsOn(sources) | (draw.arguments ? pass->KeywordBit(indirect) : 0), followsBones);
        // The draw is remembered even without a program, so equal ones that follow are skipped
        // without another search.
        if (!program) return;
        program->Use(sources);
        ++Device::figures.passChanges;
    }

    static void Call(const Draw& draw, uint32_t instances) {
        const auto& [vertexArray, indexType, topology, first, count, baseVertex, followsBones] = draw.geometry;
        const auto elements = static_cast<GLsizei>(count), copies = static_cast<GLsizei>(instances);
        // The offset is in bytes: index 300 lies at 600 with 16-bit indices and at 1200 with
        // 32-bit ones. Without indices, `indexType` is 0 and this is not used.
        const void* start = reinterpret_cast<const void*>(size_t{first} * (indexType == GL_UNSIGNED_INT ? 4 : 2));
        ++Device::figures.draws;
        if (draw.arguments) {
            // The counts lie in a buffer on the card, so `instances` is not used and no triangles
            // are counted.
            glBindBuffer(GL_DRAW_INDIRECT_BUFFER, draw.arguments->Handle());
            return glDrawElementsIndirect(topology, indexType, reinterpret_cast<const void*>(size_t{draw.argumentsOffset}));
        }
        // 36 vertices or indices with 10 instances count as 120 triangles.
        if (topology == GL_TRIANGLES) Device::figures.triangles += uint64_t{count} / 3 * instances;
        // Drivers are slower with instances, even with one.
        if (!indexType && instances == 1)
            glDrawArrays(topology, static_cast<GLint>(first), elements);
        else if (!indexType)
            glDrawArraysInstanced(topology, static_cast<GLint>(first), elements, copies);
        else if (instances == 1)
            glDrawElementsBaseVertex(topology, elements, indexType, start, baseVertex);
        else
            glDrawElementsInstancedBaseVertex(topology, elements, indexType, start, copies, baseVertex);
    }
};

} // namespace

// Writes values that a draw sets for its objects into one object's record. Only names that belong
// to records are taken; the others are left to the program's sources.
void Submission::Override(ObjectRecord& record, const ShaderValues& values, size_t instance) {
    struct Member {
        size_t offset, numbers = 4;
    };
    constexpr size_t vector = 4 * sizeof(float), sh = offsetof(ObjectRecord, sh);
    // Found by the value's id minus 1, so the rows must keep the order of those ids. The first two
    // both write `lightmapST`.
    constexpr Member members[] = {{offsetof(ObjectRecord, lightmapST)},
                                  {offsetof(ObjectRecord, lightmapST)},
                                  {sh},
                                  {sh + vector},
                                  {sh + 2 * vector},
                                  {sh + 3 * vector},
                                  {sh + 4 * vector},
                                  {sh + 5 * vector},
                                  {sh + 6 * vector},
                                  {offsetof(ObjectRecord, lightData)},
                                  {offsetof(ObjectRecord, lightIndices), 8}};
    static_assert(std::size(members) == std::size(ShaderNames::ofObjects));
    for (const ShaderValues::Value& value : values.All()) {
        // Ends the search at the first larger id, which requires the values to come in rising
        // order of their ids.
        if (static_cast<size_t>(value.id) > std::size(members)) break;
        const auto [offset, size] = members[value.id - 1];
        if (value.kind != ShaderValues::Value::Kind::Numbers || value.count < size) continue;
        const std::span<const float> numbers = values.Numbers(value);
        // An array with enough numbers gives each instance its own element, else all get the
        // first. With 12 numbers in fours, instance 2 takes numbers 8 to 11, while instance 3
        // would need 16 and takes 0 to 3.
        const size_t element = numbers.size() >= size * (instance + 1) ? instance : 0;
        std::memcpy(reinterpret_cast<std::byte*>(&record) + offset, &numbers[size * element], size * sizeof(float));
    }
}

void Submission::Run(std::span<const Draw> draws, bool invertsCulling) {
    viewValues.Update();
    Block block(invertsCulling);
    // Draws without a pass or without anything to draw are left out. A count of 0 is fine with
    // `arguments`, as the real count is in that buffer.
    for (const Draw& draw : draws)
        if (draw.pass && (draw.geometry.count || draw.arguments)) draw.kept ? block.AddKept(draw) : block.Add(draw);
    // Draws the last block, which is seldom full.
    block.Flush();
}

// Null outside `Run`, since the block's destructor clears it.
const Draw* Submission::Current() { return currentDraw; }

// Frees only the memory on the card; the next `Add` makes the buffers again.
void Submission::Release() {
    records.Release();
    views.Release();
}

} // namespace Engine
