#pragma once

#include "engine/object/maths/Vectors.h"
#include "tools/commands/QuickCommands.h"
#include "tools/gui/RuntimeBaseView.h"

namespace Client {

// Sends commands to the scripts, typed ones and those of buttons that the scripts' configuration defines.
class RuntimeGmView : public RuntimeBaseView {
public:
    RuntimeGmView() : RuntimeBaseView(RuntimeViewName::GM) {}

    void SetGMbarStr(const std::string& text) { gmContent = text; }
    void ZhuanZhi() { gmContent = "/gm zhuanzhi:"; }
    static void ReadLuaAssetBundle(); // unpacks the downloaded script bundles into loose files, to debug them

private:
    std::string gmContent;
    Vector2 position;
    std::vector<GMItem> items; // of the scripts
    bool hasItems = false, hasFailed = false;
    float nextLook = 0;
    bool hasKeys = true; // otherwise keys go to the game's fields

    void OnReapintWindow() override;
    void Send() const;
    void ReadKeys(); // of the command line
    void LookForItems();
    void ReadItems();
    void DrawItems();
};

} // namespace Client
