#pragma once

#include "engine/object/Type.h"

namespace Engine {

// Records in the card's memory, for kernels and shaders.
class GraphicsBuffer : public Object {
    ENGINE_TYPE(GraphicsBuffer, Object)

public:
    enum class Kind { Structured = 0, Append = 1, IndirectArguments = 2, Constant = 3 };

    GraphicsBuffer(int count, int stride, Kind kind = Kind::Structured);
    ~GraphicsBuffer() override;

    int GetCount() const { return count; }
    int GetStride() const { return stride; }
    Kind GetKind() const { return kind; }
    void SetData(std::span<const std::byte> bytes, size_t offset = 0);
    void GetData(std::span<std::byte> into, size_t offset = 0) const; // waits for the card
    void SetCounter(uint32_t value);                                  // of an append buffer, at once
    void Release();
    unsigned Handle() const { return handle; }

private:
    int count, stride;
    Kind kind;
    unsigned handle = 0;
};

} // namespace Engine
