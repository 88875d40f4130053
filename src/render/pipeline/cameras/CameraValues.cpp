/*
 * Saves a global shader value or keyword before its first change and puts it back in End. The
 * setters go through Keep or SetKeyword, which note the id and the old state; End walks these
 * notes and empties them for the next camera.
 */
#include "render/pipeline/cameras/CameraValues.h"

#include "engine/graphics/Texture.h"

#include <algorithm>

namespace SrpEngine {

static void Copy(int id, const ShaderValues& from, ShaderValues& to) {
    const ShaderValues::Value* value = from.Find(id);
    // A missing value is copied as missing, so End removes a global that did not exist before.
    if (!value)
        to.Remove(id);
    else if (value->kind == ShaderValues::Value::Kind::Numbers)
        to.SetNumbers(id, from.Numbers(*value));
    else
        to.SetTexture(id, Cast<Texture>(value->object.Get()), static_cast<int>(value->first));
}

GlobalProperties& CameraValues::Keep(PropertyName name) {
    GlobalProperties& globals = GlobalProperties::Get();
    // Only the first change saves: if 1 is set to 2 and then to 3, `before` still holds 1.
    if (!std::ranges::count(names, name.id)) {
        names.push_back(name.id);
        Copy(name.id, globals.values, before);
    }
    return globals;
}

void CameraValues::SetKeyword(PropertyName keyword, bool isOn) {
    GlobalProperties& globals = GlobalProperties::Get();
    if (!std::ranges::count(keywords, keyword.id)) {
        keywords.push_back(keyword.id);
        before.SetKeyword(keyword.id, globals.IsKeywordEnabled(keyword));
    }
    globals.SetKeyword(keyword, isOn);
}

void CameraValues::End() {
    GlobalProperties& globals = GlobalProperties::Get();
    for (const int id : names) Copy(id, before, globals.values);
    for (const int id : keywords) globals.SetKeyword(id, before.HasKeyword(id));
    names.clear();
    keywords.clear();
    before.Clear();
}

} // namespace SrpEngine
