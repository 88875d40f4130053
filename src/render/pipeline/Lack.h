#pragma once

#include "engine/platform/Debug.h"

namespace SrpEngine {

// Reports that something an effect needs is missing: once when it begins to be missing, not in every frame.
class Lack {
public:
    using Teller = void (*)(std::string_view text, const Object* context);

    explicit Lack(Teller tell = &Debug::LogError) : tell(tell) {}

    bool Check(bool isMissing, std::string_view text) { // returns `isMissing`
        if (isMissing && !isTold) tell(text, nullptr);
        return isTold = isMissing;
    }

private:
    Teller tell;
    bool isTold = false;
};

} // namespace SrpEngine
