/*
 * Sets layers in an object's hierarchy, checks file sizes and times an action; the functions share
 * no state.
 */
#include "core/host/services/UtilClient.h"

#include "engine/graphics/renderers/Renderer.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <chrono>

namespace Client {

void UtilClient::SetLayer(SceneObject* object, int layer) {
    // An inactive object keeps its layers, and so does everything below it. `SetRendererLayer`
    // doesn't make this check.
    if (!object || !object->IsActiveInHierarchy()) return;
    for (const Transform* part : object->GetComponentsInChildren<Transform>()) part->sceneObject->layer = layer;
}

void UtilClient::SetRendererLayer(SceneObject* object, int layer) {
    if (!object) return;
    for (const Renderer* renderer : object->GetComponentsInChildren<Renderer>()) renderer->sceneObject->layer = layer;
}

int UtilClient::IsFileInfoLimit(const std::filesystem::path& path, int length) {
    if (!std::filesystem::is_regular_file(path)) return 1;
    // A negative limit counts as 0. Cast directly, it would become a huge unsigned number that no
    // file exceeds.
    return std::filesystem::file_size(path) > static_cast<uintmax_t>(std::max(length, 0)) ? 2 : 0;
}

int UtilClient::GetFileInfoLength(const std::filesystem::path& path) {
    // A file of 1536 bytes gives 1, and one below 1024 bytes gives 0, which is distinct from -1.
    return std::filesystem::is_regular_file(path) ? static_cast<int>(std::filesystem::file_size(path) / 1024) : -1;
}

float UtilClient::WatchFunRunTime(const std::function<void()>& action, float log_time, const std::string& format) {
    const auto start = std::chrono::steady_clock::now();
    action();
    const std::chrono::duration<float, std::milli> passed = std::chrono::steady_clock::now() - start;
    // The comparison uses fractions of a millisecond, but the log cuts them off: 16.7 appears as
    // 16.
    if (passed.count() >= log_time) Debug::Log(Format("{0} WatchFunRunTime :  {1}", format, static_cast<int>(passed.count())));
    return passed.count();
}

} // namespace Client
