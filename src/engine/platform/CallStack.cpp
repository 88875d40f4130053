/*
 * Collects return addresses with the unwinder and turns them into readable lines. `ReadCallStack`
 * only stores addresses; `DescribeCallStack` drops the log's own frames and names the rest.
 */
#include "engine/platform/CallStack.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <memory>
#include <unwind.h>

namespace Engine {

namespace {

struct Walk {
    std::span<void*> calls;
    size_t count = 0;
};

// The unwinder calls this for each frame. An address that `dladdr` finds in no loaded file ends
// the walk, which is how it stops before compiled scripts; so does a full span.
_Unwind_Reason_Code Note(_Unwind_Context* context, void* data) {
    auto& [calls, count] = *static_cast<Walk*>(data);
    void* const call = reinterpret_cast<void*>(_Unwind_GetIP(context));
    Dl_info file;
    if (count == calls.size() || !dladdr(call, &file)) return _URC_END_OF_STACK;
    calls[count++] = call;
    return _URC_NO_REASON;
}

// Gives the demangled name, else the raw symbol, else the file with an offset from its load
// address, like "game(+0x1a2b)", which stays the same wherever the file is loaded.
std::string NameOf(void* address) {
    Dl_info symbol{};
    if (!dladdr(address, &symbol) || !symbol.dli_fname) return "?";
    if (!symbol.dli_sname) {
        char offset[32];
        std::snprintf(offset, sizeof offset, "(+0x%zx)", static_cast<char*>(address) - static_cast<char*>(symbol.dli_fbase));
        return symbol.dli_fname + std::string(offset);
    }
    const std::unique_ptr<char, decltype(&std::free)> plain(abi::__cxa_demangle(symbol.dli_sname, nullptr, nullptr, nullptr), &std::free);
    return plain ? plain.get() : symbol.dli_sname;
}

} // namespace

size_t ReadCallStack(std::span<void*> calls) {
    Walk walk{calls};
    _Unwind_Backtrace(&Note, &walk);
    return walk.count;
}

std::string DescribeCallStack(const void* caller) {
    constexpr int most = 24, own = 4; // frames of the log itself
    std::array<void*, most + own> frames;
    const auto end = frames.begin() + ReadCallStack(frames);
    // `caller` is a return address, so it equals one of the frames. If it is not found, nothing is
    // skipped.
    auto first = std::find(frames.begin(), end, caller);
    if (first == end) first = frames.begin();

    std::string stack;
    for (; first < end; ++first) (stack += NameOf(*first)) += '\n';
    return stack;
}

} // namespace Engine
