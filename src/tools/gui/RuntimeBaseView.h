#pragma once

#include "core/Singleton.h"
#include "engine/object/maths/Rect.h"

#include <string>
#include <vector>

namespace Client {

// The names of the developer windows, which are also their titles.
struct RuntimeViewName {
    static constexpr const char *LOGIN = "登陆", *TOOL = "工具栏", *GM = "GM调试", *SCENE_EDIT = "场景编辑", *LUA_PROFILER = "luaProfiler";
};

// A developer window in the middle of the screen. It exists as long as the process, and can be open or closed.
class RuntimeBaseView {
public:
    explicit RuntimeBaseView(std::string name); // joins `RuntimeViewMgr`
    virtual ~RuntimeBaseView() = default;
    RuntimeBaseView(const RuntimeBaseView&) = delete;

    const std::string& GetName() const { return viewName; }
    bool IsOpening() const { return isOpening; }
    void Open();
    void Close();
    void OnGUI();

    virtual Rect GetWindowRect();
    virtual void OnReapintWindow() {}
    virtual void OpenCallback() {}
    virtual void CloseCallback() {}
    virtual void OnGameStop() {}
    virtual void OnApplicationQuit() {}

protected:
    bool isHadCloseBtn = true;
    static Rect Center(float width, float height); // not larger than the screen

private:
    const std::string viewName;
    bool isOpening = false;
};

class RuntimeViewMgr : public Kestrom::Singleton<RuntimeViewMgr> {
    ENGINE_TYPE(RuntimeViewMgr, Kestrom::Singleton<RuntimeViewMgr>)

public:
    void RegisterView(RuntimeBaseView& view) { views.push_back(&view); }
    RuntimeBaseView* GetView(const std::string& name) const; // null if there is none
    void OpenView(const std::string& name);                  // and closes all others
    void CloseView(const std::string& name);
    void SwitchView(const std::string& name); // closes it if it is open
    void CloseAll();
    bool IsAnyOpen() const;

    void OnGUI();
    void OnGameStop();
    void OnApplicationQuit();

private:
    std::vector<RuntimeBaseView*> views;
};

} // namespace Client
