#pragma once

#include "engine/graphics/Shader.h"
#include "engine/graphics/shader/ShaderPass.h"

#include <algorithm>

namespace Engine {

// Which passes of a shader are drawn, by the name ids of their tags. Authors' own shaders often have no others than those that cameras
// draw. So whoever needs less than a camera draws these, too, and only prefers cheaper ones.
struct PassTags {
    static inline const std::array ofCameras = {ShaderNames::Id("Forward"), ShaderNames::Id("SRPDefaultUnlit")};

    std::span<const int> all;       // every pass with one of these, in the order of this list
    std::span<const int> preferred; // the first of these that a shader has takes the place of the first one above

    PassTags(std::span<const int> all = {}, std::span<const int> preferred = {}) : all(all), preferred(preferred) {}
    template <std::convertible_to<std::span<const int>> List> PassTags(const List& all) : all(all) {}

    static bool Has(Shader& shader, int tag) {
        return std::ranges::any_of(shader.GetPasses(), [&](const auto& pass) { return pass->tag == tag; });
    }

    // Calls `draw` with the number of each pass, and with the place of its tag in the list.
    template <class F> void ForEachPass(Shader& shader, F&& draw) const {
        const auto passes = shader.GetPasses();
        const auto better = std::ranges::find_if(preferred, [&](int tag) { return Has(shader, tag); });
        for (size_t place = 0; place < all.size(); ++place) {
            const int tag = !place && better != preferred.end() ? *better : all[place];
            for (size_t i = 0; i < passes.size(); ++i)
                if (passes[i]->tag == tag && !std::ranges::count(all.first(place), tag))
                    draw(static_cast<int>(i), static_cast<uint32_t>(place));
        }
    }
};

} // namespace Engine
