#pragma once

#include "assets/AssetID.h"
#include "engine/scene/Scene.h"

#include <memory>

namespace Kestrom {

// A scene beside the others, which comes with the first of those who hold it and goes with the last.
class SharedLevel : public std::enable_shared_from_this<SharedLevel> {
public:
    static std::shared_ptr<SharedLevel> Find(const AssetID& id); // none if nobody holds it
    static std::shared_ptr<SharedLevel> Hold(const AssetID& id); // one that is there already is taken over
    ~SharedLevel();

    // Its objects are on while one more has called for `Show` than for `Hide`; as authored until somebody calls.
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
