#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Client {

// The developer tools, as the client root knows them. `client/` installs them; without them nothing is ever forced.
class DeveloperLayer {
public:
    virtual bool IsForced() = 0; // developers want to log in their own way, and to see the tools
    virtual void Init() = 0;
    virtual void ShowLogin(std::function<void()> play) = 0;
    virtual void DelAllCache() = 0;
    // These three only while it is forced.
    virtual void Update() = 0;     // last in the root's frame
    virtual void OnGameStop() = 0; // last in a restart
    // Asked for every script file: the folder with plain files in which to look for it first. Empty: only bundles count.
    virtual std::string ScriptFolder(std::string_view script) = 0;

    static inline DeveloperLayer* installed = nullptr;
    static DeveloperLayer* Forced() { return installed && installed->IsForced() ? installed : nullptr; }

protected:
    ~DeveloperLayer() = default;
};

} // namespace Client
