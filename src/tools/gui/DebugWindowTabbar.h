#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Client {

// A tab of the debug window.
class IDebugWindow {
public:
    virtual ~IDebugWindow() = default;
    virtual void Init() {}    // once it is registered
    virtual void Destroy() {} // with its bar, in a restart
    virtual void OnEnter() {} // called when it is chosen, and the next one when another is
    virtual void OnLeave() {}
    virtual void OnDraw() {} // while it is seen
    virtual void Update() {} // in each frame while it and all bars above it are chosen, even when the window is folded
};

// A bar of tabs, which may contain further bars: "其他/设置" makes a bar "其他".
class DebugWindowTabbar : public IDebugWindow {
public:
    void Init() override;
    void Destroy() override;
    void Update() override;

    void RegisterWindow(const std::string& name, std::shared_ptr<IDebugWindow> window); // raises if the name is taken
    IDebugWindow* SelectWindow() const;                                                 // the chosen tab; null without tabs
    std::vector<std::string> GetDebuggerWindowNames() const;
    bool Draw(const char* lastTab = nullptr); // false: `lastTab` was pressed, which only the outermost bar has

    int SelectIndex = 0;

private:
    std::vector<std::pair<std::string, std::shared_ptr<IDebugWindow>>> windows;
    bool isValid = false;

    IDebugWindow* Find(const std::string& name) const;
    void Add(const std::string& name, std::shared_ptr<IDebugWindow> window);
};

} // namespace Client
