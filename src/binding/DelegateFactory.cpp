/*
 * Registers delegate signatures under the full names that scripts use, so that a script function
 * can be wrapped as a C++ delegate of that type. A name is built from the parameter types joined
 * by underscores, with objects passed as pointers and values such as Vector3 or Scene passed
 * directly. For Func the result comes last in the name but first in the template:
 * Sys.Func_float_bool is Func<bool, float>, which takes a float and returns a bool. LuaBinder
 * later looks these names up from the rows of ModuleTree, so a renamed delegate must be renamed
 * there too.
 */
#include "binding/Table.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/object/Actions.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventData.h"

// Delegate types that belong to no class. Scripts make them by name: Sys.Action_int(f), or Sys.Action_int(f, self).

namespace Client {

using Engine::Events::EngineAction;
using Sys::Action;
using Sys::Comparison;
using Sys::Func;
using Sys::Predicate;
using Text = std::string;

// The values are written out because scripts and EnumSettings deal in plain numbers. With the key
// 20000 for this type, Added is 20000 and Removed is 20001, so changing a value here changes the
// combined number as well.
enum class ReflectionProbeEvent { Added = 0, Removed = 1 };
// Repeats the enumerators by name, so a new one has to be added both here and in the enumeration.
// The full name exposed next must stay spelled as in EnumSettings and must match the ModuleTree
// row Engine.ReflectionProbe, which lists ReflectionProbeEvent.
ENGINE_ENUM(ReflectionProbeEvent, Added, Removed)
EXPOSE_ENUM("Engine.ReflectionProbe.ReflectionProbeEvent", ReflectionProbeEvent)

EXPOSE_DELEGATE("Sys.Action", Action<>)
EXPOSE_DELEGATE("Sys.Action_bool", Action<bool>)
EXPOSE_DELEGATE("Sys.Action_int", Action<int>)
EXPOSE_DELEGATE("Sys.Action_float", Action<float>)
EXPOSE_DELEGATE("Sys.Action_string", Action<Text>)
EXPOSE_DELEGATE("Sys.Action_int_float_float", Action<int, float, float>)
EXPOSE_DELEGATE("Sys.Action_bool_string", Action<bool, Text>)
EXPOSE_DELEGATE("Sys.Action_AsyncOperation", Action<AsyncOperation*>)
EXPOSE_DELEGATE("Sys.Action_Texture2D", Action<Texture2D*>)
EXPOSE_DELEGATE("Sys.Action_float_float", Action<float, float>)
EXPOSE_DELEGATE("Sys.Action_bool_int", Action<bool, int>)
EXPOSE_DELEGATE("Sys.Action_SceneObject", Action<SceneObject*>)
EXPOSE_DELEGATE("Sys.Action_Camera_Vector3_Quaternion", Action<Camera*, Vector3, Quaternion>)
EXPOSE_DELEGATE("Sys.Action_Object", Action<Object*>)
EXPOSE_DELEGATE("Sys.Action_Texture", Action<Texture*>)
EXPOSE_DELEGATE("Sys.Action_int_string", Action<int, Text>)
EXPOSE_DELEGATE("Sys.Action_bool_int_string", Action<bool, int, Text>)
EXPOSE_DELEGATE("Sys.Action_bool_string_string", Action<bool, Text, Text>)
EXPOSE_DELEGATE("Sys.Action_string_string", Action<std::optional<Text>, std::optional<Text>>) // paths that may be missing
EXPOSE_DELEGATE("Sys.Action_SceneObject_int", Action<SceneObject*, int>)
EXPOSE_DELEGATE("Sys.Action_Material", Action<Material*>)
EXPOSE_DELEGATE("Sys.Action_Sprite", Action<Sprite*>)
EXPOSE_DELEGATE("Sys.Action_Cubemap", Action<Cubemap*>)
EXPOSE_DELEGATE("Sys.Action_ReflectionProbe_ReflectionProbe_ReflectionProbeEvent", Action<ReflectionProbe*, ReflectionProbeEvent>)
EXPOSE_DELEGATE("Sys.Func_int_int", Func<int, int>)
EXPOSE_DELEGATE("Sys.Func_float_bool", Func<bool, float>)
EXPOSE_DELEGATE("Sys.Func_bool", Func<bool>)
EXPOSE_DELEGATE("Sys.Predicate_int", Predicate<int>)
EXPOSE_DELEGATE("Sys.Predicate_string", Predicate<Text>)
EXPOSE_DELEGATE("Sys.Predicate_Sprite", Predicate<Sprite*>)
EXPOSE_DELEGATE("Sys.Comparison_int", Comparison<int>)
EXPOSE_DELEGATE("Sys.Comparison_string", Comparison<Text>)
EXPOSE_DELEGATE("Sys.Comparison_Sprite", Comparison<Sprite*>)

EXPOSE_DELEGATE("Engine.Events.EngineAction", EngineAction<>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_bool", EngineAction<bool>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_Vector2", EngineAction<Vector2>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_string", EngineAction<Text>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_int", EngineAction<int>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_float", EngineAction<float>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_SpriteRenderer", EngineAction<SpriteRenderer*>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_SceneManagement_Scene", EngineAction<Scene>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_Scene", EngineAction<Scene, Scene>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_LoadSceneMode", EngineAction<Scene, LoadSceneMode>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_EventSystems_PointerEventData", EngineAction<EventSystems::PointerEventData*>)
EXPOSE_DELEGATE("Engine.Events.EngineAction_string_string_Object", EngineAction<Text, Text, Object*>)

} // namespace Client
