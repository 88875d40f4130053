#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "ui/start/UnzipAssetBundle.h"

namespace Client {

// Stands beside the client root, which starts only after all archives of the package are unpacked.
class FirstRun : public ScriptBehaviour {
    ENGINE_TYPE(FirstRun, ScriptBehaviour)

private:
    UnzipAssetBundle unzip;

    void OnCreate() override;
    void OnStart() override;
};

} // namespace Client
