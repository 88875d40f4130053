#pragma once

#include "engine/object/Type.h"

namespace Engine {

// Records in the card's memory, for kernels and shaders.
class GraphicsBuffer : public Object {
    ENGINE_TYPE(GraphicsBuffer, Object)

public:
    enum class Kind { Structured = 0, Append = 1, IndirectArguments = 2, Constant = 3 };

    GraphicsBuffer(int count, int stride, Kind kind = Kind::Structured); // all zero
    ~GraphicsBuffer() override { Release(); }

    int GetCount() const { return count; }
    int GetStride() const { return stride; }
    Kind GetKind() const { return kind; }
    // Offsets count from the first record. Raises if the bytes don't fit.
    void SetData(std::span<const std::byte> bytes, size_t offset = 0);
    void GetData(std::span<std::byte> into, size_t offset = 0) const; // waits for the card
    void SetCounter(uint32_t value);                                  // of an append buffer, at once
    void CopyCounter(const GraphicsBuffer& to, size_t offset) const;  // on the card; the offset is one in bytes
    void Release();
    unsigned Handle() const { return handle; } // 0 once released
    // Append buffers begin with `uint count; uint reserved[3];`, where their counter stands.
    size_t Header() const { return kind == Kind::Append ? 16 : 0; }

    static const GraphicsBuffer& Zeros(); // what shaders read where they have no buffer

private:
    const int count, stride;
    const Kind kind;
    unsigned handle = 0;

    size_t RecordBytes() const { return static_cast<size_t>(count) * static_cast<size_t>(stride); }
    size_t AllBytes() const;
    void Check(size_t offset, size_t size) const;
};

} // namespace Engine
