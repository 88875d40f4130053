/*
 * Runs the steps in list order, logging a standard exception under its step's name so that later
 * steps still run.
 */
#include "core/host/HostSteps.h"

#include "engine/platform/Debug.h"

namespace Client {

void HostSteps::Run(const List& steps) {
    for (const Step& step : steps) {
        try {
            step.run();
        } catch (const std::exception& error) {
            Debug::LogError("[GameRoot]" + std::string(step.name) + ", " + error.what());
        }
    }
}

} // namespace Client
