#include "engine/platform/CallStack.h"

#include <dlfcn.h>
#include <unwind.h>

namespace Engine {

namespace {

struct Walk {
    std::span<void*> calls;
    size_t count = 0;
};

_Unwind_Reason_Code Note(_Unwind_Context* context, void* data) {
    auto& [calls, count] = *static_cast<Walk*>(data);
    void* const call = reinterpret_cast<void*>(_Unwind_GetIP(context));
    Dl_info file;
    if (count == calls.size() || !dladdr(call, &file)) return _URC_END_OF_STACK;
    calls[count++] = call;
    return _URC_NO_REASON;
}

} // namespace

size_t ReadCallStack(std::span<void*> calls) {
    Walk walk{calls};
    _Unwind_Backtrace(&Note, &walk);
    return walk.count;
}

} // namespace Engine
