/*
 * Keeps records in an OpenGL buffer, with checked access from the processor. The bytes on the card
 * are an optional header with the counter, then the records, then spare bytes for constant
 * buffers. Callers' offsets count from the first record, and the methods add the header. After
 * `Release` the handle is 0: reading and writing data raise, while the counter methods do nothing.
 */
#include "engine/graphics/device/GraphicsBuffer.h"

#include "engine/graphics/device/CardMemory.h"
#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"
#include "engine/object/text/Format.h"

#include <algorithm>
#include <cstring>

namespace Engine {

ENGINE_DESCRIBE(GraphicsBuffer) {}

// Bytes that constant buffers get in addition, as a uniform block may declare more than was filled.
constexpr size_t largestBlock = 16384;

// Sizes are raised to at least one record of 4 bytes, so a count of 0 still gives a buffer that
// can be bound.
GraphicsBuffer::GraphicsBuffer(int count, int stride, Kind kind) : count(std::max(count, 1)), stride(std::max(stride, 4)), kind(kind) {
    glGenBuffers(1, &handle);
    glBindBuffer(GL_COPY_WRITE_BUFFER, handle);
    // The zeros live until the end of this statement, which is enough, as OpenGL copies them
    // during the call.
    glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(AllBytes()), std::vector<std::byte>(AllBytes()).data(), GL_DYNAMIC_DRAW);
    CardMemory::bytes += AllBytes();
}

// An append buffer of 100 records of 12 bytes takes 16 + 1200 = 1216 bytes; a constant one of 4
// records of 16 takes 64 + 16384 = 16448.
size_t GraphicsBuffer::AllBytes() const { return Header() + RecordBytes() + (kind == Kind::Constant ? largestBlock : 0); }

void GraphicsBuffer::Release() {
    // A buffer may outlive the context, for example in a static. No OpenGL call is possible then.
    if (!handle || !Context::IsOpen()) return;
    glDeleteBuffers(1, &handle);
    CardMemory::bytes -= AllBytes();
    handle = 0;
}

void GraphicsBuffer::Check(size_t offset, size_t size) const {
    if (!handle) throw std::runtime_error("the buffer was released");
    // Subtracts instead of adding, as offset + size could overflow. With 64 bytes of records, 8
    // bytes at 60 raise, since 4 are left; 0 bytes at 64 pass.
    if (offset > RecordBytes() || size > RecordBytes() - offset)
        throw std::out_of_range(Format("{0} bytes at {1} of a buffer of {2}", size, offset, RecordBytes()));
}

void GraphicsBuffer::SetData(std::span<const std::byte> bytes, size_t offset) {
    Check(offset, bytes.size());
    glBindBuffer(GL_COPY_WRITE_BUFFER, handle);
    glBufferSubData(GL_COPY_WRITE_BUFFER, static_cast<GLintptr>(Header() + offset), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}

void GraphicsBuffer::GetData(std::span<std::byte> into, size_t offset) const {
    Check(offset, into.size());
    // OpenGL reports an error for mapping a range of no bytes. The check comes first, so a
    // released buffer raises even for an empty read.
    if (into.empty()) return;
    glBindBuffer(GL_COPY_READ_BUFFER, handle);
    const void* data = glMapBufferRange(GL_COPY_READ_BUFFER, static_cast<GLintptr>(Header() + offset), static_cast<GLsizeiptr>(into.size()),
                                        GL_MAP_READ_BIT);
    if (data) std::memcpy(into.data(), data, into.size());
    glUnmapBuffer(GL_COPY_READ_BUFFER);
}

// The counter is the first number of the header, hence byte 0. Other kinds have no counter and are
// left alone.
void GraphicsBuffer::SetCounter(uint32_t value) {
    if (kind != Kind::Append || !handle) return;
    glBindBuffer(GL_COPY_WRITE_BUFFER, handle);
    glBufferSubData(GL_COPY_WRITE_BUFFER, 0, sizeof(value), &value);
}

// The count stays on the card, so nothing waits for it. At offset 4 of a buffer of indirect
// arguments it becomes the number of instances.
void GraphicsBuffer::CopyCounter(const GraphicsBuffer& to, size_t offset) const {
    if (kind != Kind::Append || !handle) return;
    to.Check(offset, sizeof(uint32_t));
    glBindBuffer(GL_COPY_READ_BUFFER, handle);
    glBindBuffer(GL_COPY_WRITE_BUFFER, to.handle);
    glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, 0, static_cast<GLintptr>(to.Header() + offset), sizeof(uint32_t));
}

// Made at the first call, which needs an open context: 4096 records of 4 bytes, as large as
// `largestBlock`. The additional hold keeps it alive when `buffer` goes out of scope.
const GraphicsBuffer& GraphicsBuffer::Zeros() {
    static const GraphicsBuffer* zeros = [] {
        const Ref<GraphicsBuffer> buffer = New<GraphicsBuffer>(static_cast<int>(largestBlock / 4), 4);
        ObjectHeader::Hold(buffer.Get()); // for good
        return buffer.Get();
    }();
    return *zeros;
}

} // namespace Engine
