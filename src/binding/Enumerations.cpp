/*
 * Pairs the full script names of some enumerations with the script value types of their C++
 * counterparts. The names are spelled as in EnumSettings, where each of them also has a key, so
 * the two tables have to change together.
 */
#include "script/Enumerations.h"
#include "binding/Table.h"
#include "engine/audio/AudioClip.h"
#include "engine/gestures/Gesture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/StripRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/Light.h"
#include "engine/platform/Application.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/text/TextMesh.h"
#include "ui/binding/UIVariable.h"

// The full names of enumerations that have no table, whose values reach scripts all the same.

namespace Client {

// The name follows the script side and may differ from the C++ scope: Touch::EvtType appears as
// Touch.GestureInput.EvtType, and UI::Slider::Direction as Engine.UI.Slider.Direction. The
// template argument ties each name to its type at compile time, so a removed enumeration breaks
// the build, while a misspelled name does not.
static const Script::EnumerationName names[] = {
    {"Engine.EventSystems.MoveDirection", Script::valueType<EventSystems::MoveDirection>},
    {"Engine.EventSystems.PointerEventData.InputButton", Script::valueType<EventSystems::PointerEventData::InputButton>},
    {"Engine.UI.Slider.Direction", Script::valueType<UI::Slider::Direction>},
    {"Engine.AudioDataLoadState", Script::valueType<AudioDataLoadState>},
    {"Engine.CameraType", Script::valueType<CameraType>},
    {"Engine.FilterMode", Script::valueType<FilterMode>},
    {"Engine.LightShape", Script::valueType<LightShape>},
    {"Engine.LineAlignment", Script::valueType<LineAlignment>},
    {"Engine.SystemLanguage", Script::valueType<SystemLanguage>},
    {"Engine.TextAlignment", Script::valueType<TextAlignment>},
    {"Engine.TextureWrapMode", Script::valueType<TextureWrapMode>},
    {"Kestrom.UIVariableType", Script::valueType<Kestrom::UIVariableType>},
    {"Touch.GestureInput.EvtType", Script::valueType<Touch::EvtType>},
};

} // namespace Client
