/*
 * Copies buffers on the card and hands their bytes to callbacks in a later frame, so that the
 * processor need not wait for the card. `Request` orders the copy, sets a fence behind it and
 * queues both; `Finish` polls the fences and lets `Answer` map each copy that has arrived. Copies
 * then go back to `unused`, from where later requests take them.
 */
#include "engine/graphics/device/Readback.h"

#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/device/StreamBuffer.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

namespace {

// Holds what a request copies. Later requests use it again.
struct Copy {
    GLuint handle = 0;
    size_t size = 0;
};

// Owns its fence and its copy until `Finish` deletes the one and puts the other back. The buffer
// is held weakly, as it may go before the answer comes.
struct Request {
    WeakRef<GraphicsBuffer> buffer;
    std::function<void(const Readback&)> callback;
    Copy copy;
    GLsync fence;
    uint64_t frame;
};

std::vector<Copy> unused;
auto& requests = ForGood<std::vector<Request>>();

// Takes the first unused copy that is large enough, even if it is much larger, or makes a new one.
// Either way the copy is left bound to `GL_COPY_WRITE_BUFFER`, where `Request` writes.
Copy TakeCopy(size_t size) {
    const auto found = std::ranges::find_if(unused, [size](const Copy& copy) { return copy.size >= size; });
    Copy copy;
    if (found != unused.end()) {
        copy = *found;
        unused.erase(found);
        glBindBuffer(GL_COPY_WRITE_BUFFER, copy.handle);
    } else {
        copy.size = size;
        glGenBuffers(1, &copy.handle);
        glBindBuffer(GL_COPY_WRITE_BUFFER, copy.handle);
        glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(size), nullptr, GL_STREAM_READ);
    }
    return copy;
}

// The timeout of 0 only asks and never waits. A failed wait counts as arrived as well, so such a
// request does not stay in the queue.
bool HasArrived(const Request& request) {
    return request.frame != StreamBuffer::frame && glClientWaitSync(request.fence, 0, 0) != GL_TIMEOUT_EXPIRED;
}

void Answer(const Request& request) {
    const GraphicsBuffer* buffer = request.buffer.Get();
    Readback result{.hasError = !buffer || !buffer->Handle(), .data = {}};
    glBindBuffer(GL_COPY_READ_BUFFER, request.copy.handle);
    if (!result.hasError) {
        const size_t size = static_cast<size_t>(buffer->GetCount()) * static_cast<size_t>(buffer->GetStride());
        const void* data = glMapBufferRange(GL_COPY_READ_BUFFER, 0, static_cast<GLsizeiptr>(size), GL_MAP_READ_BIT);
        result.data = {static_cast<const std::byte*>(data), size};
    }
    Debug::Guard("Readback", "callback", [&] { request.callback(result); });
    if (result.hasError) return;
    // Bound again because the callback may have bound another buffer here.
    glBindBuffer(GL_COPY_READ_BUFFER, request.copy.handle);
    glUnmapBuffer(GL_COPY_READ_BUFFER);
}

} // namespace

void Readback::Request(const GraphicsBuffer& buffer, std::function<void(const Readback&)> callback) {
    const size_t size = static_cast<size_t>(buffer.GetCount()) * static_cast<size_t>(buffer.GetStride());
    const Copy copy = TakeCopy(size);
    if (buffer.Handle()) {
        glBindBuffer(GL_COPY_READ_BUFFER, buffer.Handle());
        glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_COPY_WRITE_BUFFER, static_cast<GLintptr>(buffer.Header()), 0,
                            static_cast<GLsizeiptr>(size));
    }
    // The fence comes after the copy command, so it is signalled only once the copy is complete.
    requests.push_back({const_cast<GraphicsBuffer*>(&buffer), std::move(callback), copy, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0),
                        StreamBuffer::frame});
}

void Readback::Finish() {
    // What callbacks request must wait for the next frame.
    for (size_t count = requests.size(), i = 0; i < count;) {
        if (!HasArrived(requests[i])) {
            ++i;
            continue;
        }
        // Moved out and erased before the callback runs, because a callback may call `Request`,
        // which can move the list's memory.
        const auto request = std::move(requests[i]);
        requests.erase(requests.begin() + static_cast<ptrdiff_t>(i));
        // With three requests, the first answer lowers the count to 2; a request made in its
        // callback lands at index 2 and is not visited.
        --count;
        Answer(request);
        glDeleteSync(request.fence);
        // Put back only after the answer, so that a request from the callback cannot take the copy
        // while its data is mapped.
        unused.push_back(request.copy);
    }
}

} // namespace Engine
