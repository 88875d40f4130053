/*
 * Ends objects at once or puts them on a list that `DestroyRequested` works off as they fall due.
 */
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

struct Request {
    WeakRef<Object> object;
    double due; // game time; 0 = at the end of this frame
};
std::vector<Request> requests; // in order of the calls

bool CanEnd(Object* object) {
    if (!ObjectHeader::IsAlive(object)) return false;
    if (!Cast<Transform>(object)) return true;
    Debug::LogError("[Object]Destroy, a transform goes with its scene object only, that of " + object->GetName(), object);
    return false;
}

} // namespace

void Destroy(Object* object, float seconds) {
    if (!CanEnd(object)) return;
    uint32_t& state = ObjectHeader::Of(object).state;
    if (state & ObjectHeader::MarkedToDestroy) return;
    // Delayed requests leave no mark, so a later call without delay can still come first.
    if (seconds <= 0) state |= ObjectHeader::MarkedToDestroy;
    requests.push_back({object, seconds > 0 ? Time::Game() + seconds : 0});
}

void DestroyNow(Object* object) {
    if (CanEnd(object)) Objects::End(*object);
}

void DestroyRequested() {
    const double now = Time::Game();
    size_t kept = 0;
    for (size_t i = 0; i < requests.size(); ++i) { // callbacks may add more
        // A copy, as callbacks may lengthen the list and move it. With dues 0, 9, 0 at time 5, the
        // second request moves to slot 0 and `kept` ends as 1.
        const Request request = requests[i];
        if (request.due <= now)
            DestroyNow(request.object.Get());
        else if (request.object)
            requests[kept++] = request;
    }
    requests.resize(kept);
}

} // namespace Engine
