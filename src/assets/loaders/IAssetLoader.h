#pragma once

#include "engine/object/Type.h"

#include <functional>
#include <map>

namespace SrpEngine::Modules {

// Loads for engine modules from bundles, which belong to the scripts.
class IAssetLoader : public Sys::Object {
    ENGINE_TYPE(IAssetLoader, Sys::Object)

public:
    using Complete = std::function<void(Engine::Object*)>;

    // Loads a part of an asset, such as a mesh of a model, or null on failure. `complete` may be called before this returns the request.
    int LoadObject(std::string bundleName, std::string assetName, std::string subAssetName, const Type& type, Complete complete) {
        return Load({std::move(bundleName), std::move(assetName), std::move(subAssetName), &type, false}, std::move(complete));
    }
    int LoadObjectAsync(std::string bundleName, std::string assetName, std::string subAssetName, const Type& type, Complete complete) {
        return Load({std::move(bundleName), std::move(assetName), std::move(subAssetName), &type, true}, std::move(complete));
    }
    virtual void ReleaseObject(Engine::Object* object) = 0;
    void StopLoad(int session) { waiting.erase(session); } // what still comes is released

protected:
    struct Wanted {
        std::string bundleName, assetName, subAssetName;
        const Type* type;
        bool async;
    };
    virtual int Load(const Wanted& wanted, Complete complete) = 0;

    // Requests that wait for an answer. Their numbers are unique among all loaders.
    int Await(Complete complete);
    bool Answer(int session, Engine::Object* object); // false: nobody waits for it any more
    void AnswerAll();                                 // with null

private:
    std::map<int, Complete> waiting;
};

} // namespace SrpEngine::Modules
