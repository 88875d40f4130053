#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"

namespace SrpEngine::Modules {

// Tags of further shader passes that the pipeline draws: for the scene by all cameras, for screens only by their camera.
class ExtraShaderTag final : public Singleton<ExtraShaderTag>, public EngineModule {
    ENGINE_TYPE(ExtraShaderTag, Singleton<ExtraShaderTag>)

public:
    void AddShaderTag(std::string_view tagName) { Add(extraTagList, tagName); }
    void RemoveShaderTag(std::string_view tagName) { Remove(extraTagList, tagName); }
    void AddUIShaderTag(std::string_view tagName) { Add(extraUITagList, tagName); }
    void RemoveUIShaderTag(std::string_view tagName) { Remove(extraUITagList, tagName); }

    const std::vector<int>& GetExtraShaderTags() const { return extraTagList; } // name ids
    const std::vector<int>& GetExtraUIShaderTags() const { return extraUITagList; }
    int Session() const { return session; } // changes with the tags

    void Dispose() override;

private:
    int session = 0;
    std::vector<int> extraTagList, extraUITagList;

    void Add(std::vector<int>& list, std::string_view tagName);
    void Remove(std::vector<int>& list, std::string_view tagName);
};

} // namespace SrpEngine::Modules
