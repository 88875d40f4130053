#pragma once

#include "engine/platform/Debug.h"

namespace SrpEngine {

// What an effect cannot do without: told when it begins to be missing, not in every frame.
class Lack {
public:
    bool Check(bool isMissing, std::string_view text) { // gives back whether it is
        if (isMissing && !isTold) Debug::LogError(text);
        return isTold = isMissing;
    }

private:
    bool isTold = false;
};

} // namespace SrpEngine
