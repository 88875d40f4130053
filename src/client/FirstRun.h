#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "ui/start/UnzipAssetBundle.h"

namespace Client {

// Beside the client root, which begins only when all is unpacked that the package brings as archives.
class FirstRun : public ScriptBehaviour {
    ENGINE_TYPE(FirstRun, ScriptBehaviour)

private:
    UnzipAssetBundle unzip;

    void OnCreate() override;
    void OnStart() override;
};

} // namespace Client
