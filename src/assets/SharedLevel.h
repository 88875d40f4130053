#pragma once

#include "assets/AssetID.h"
#include "engine/scene/Scene.h"

#include <memory>

namespace Kestrom {

// An additional scene, loaded for its first holder and unloaded after its last.
class SharedLevel : public std::enable_shared_from_this<SharedLevel> {
public:
    static std::shared_ptr<SharedLevel> Find(const AssetID& id); // null if nobody holds it
    static std::shared_ptr<SharedLevel> Hold(const AssetID& id); // takes over a scene that is there already
    ~SharedLevel();

    // Its objects are active while `Show` was called more often than `Hide`. Before the first `Show` they stay as authored.
    void Show();
    void Hide();

private:
    const AssetID id;
    Scene scene;
    bool isLoading = false, isWantedAnew = false, isSwitched = false;
    int viewers = 0;

    explicit SharedLevel(const AssetID& id) : id(id) {}
    void Bring();
    void Switch() const;
};

} // namespace Kestrom
