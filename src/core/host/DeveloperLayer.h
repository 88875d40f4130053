#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Client {

// The developer tools, as the client root uses them. `client/` installs them; without them `IsForced` never holds.
class DeveloperLayer {
public:
    virtual bool IsForced() = 0; // developers want to log in their own way, and to see the tools
    virtual void Init() = 0;
    virtual void ShowLogin(std::function<void()> play) = 0;
    virtual void DelAllCache() = 0;
    // The next three are only called while it is forced.
    virtual void Update() = 0;     // last in the root's frame
    virtual void OnGameStop() = 0; // last in a restart
    // Called for every script file. Returns the folder where a plain file is looked for first, or "" if only bundles count.
    virtual std::string ScriptFolder(std::string_view script) = 0;

    static inline DeveloperLayer* installed = nullptr;
    static DeveloperLayer* Forced() { return installed && installed->IsForced() ? installed : nullptr; }

protected:
    ~DeveloperLayer() = default;
};

} // namespace Client
