/*
 * Checks for the delegate types bound for scripts that a native call reaches a script function
 * with all its arguments and brings its result back. Try takes a signature and the script names
 * that share it; TryOne splits the signature into its types, and Call wraps the script function
 * answer in the delegate, calls it natively with values from Sample and compares what answer
 * recorded. The names tried are collected and finally compared with the ModuleTree, so a bound
 * type without a line here fails the test.
 */
#include "binding/LuaBinder.h"
#include "binding/ModuleTree.h"
#include "binding/RaycastHit.h"
#include "engine/animation/StateMachineBehaviour.h"
#include "engine/animation/timeline/PlayableDirector.h"
#include "engine/gestures/Gesture.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneManager.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/skeleton/TrackEntry.h"
#include "engine/ui/events/EventData.h"
#include "engine/video/VideoPlayer.h"
#include "script/Any.h"
#include "script/ScriptTest.h"
#include "ui/lists/ListDelegates.h"

#include <set>

// As the tables have them, which keep them to themselves.
namespace Client {
// Without operator== these two reach the last branch of ExpectSame, which asks only that the
// script got something other than nil.
struct PhysicsScene {};
struct ModifiableContactPairs {};
// As the second argument of its delegate it is sampled as 2, past Removed, so the number has to
// travel as it is and not be matched against the names.
enum class ReflectionProbeEvent { Added = 0, Removed = 1 };
ENGINE_ENUM(ReflectionProbeEvent, Added, Removed)
} // namespace Client

using namespace Engine;
using Playables::PlayableDirector;
using TarvelUI::TarvelScroller::TarvelScroller;
using TarvelUI::TarvelScroller::TarvelScrollerCellView;
using Video::VideoPlayer;

namespace {

using Text = std::string;

// Calls delegates of every type that scripts can make, with values.
struct DelegateTypeTest : ScriptTest {
    // Owns the plain objects whose raw pointers Sample gives out, so that they outlive the calls.
    // Scene objects and components are not in here; the destructor unloads the scenes for them.
    std::vector<Ref<Sys::Object>> objects;
    // Full script names, in the form ModuleTree::Each gives them, or the comparison at the end of
    // the test would not find them.
    std::set<std::string> tried;

    DelegateTypeTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        // select('#') counts nils too, which the length of {...} would not do reliably. result is
        // a global that Call sets for signatures with a result; for a void one it may still hold
        // an older value, which the delegate has no place for.
        Run("function answer(...) count, seen = select('#', ...), {...} return result end");
    }
    ~DelegateTypeTest() override {
        // This body runs before the base destructor, so the objects and scenes go while the base
        // part of the fixture still exists.
        objects.clear();
        SceneManager::UnloadAll();
    }

    // Three routes: a component is added to a new scene object, a scene object is made as such,
    // and anything else is created through its Type. The component test covers derived types,
    // while SceneObject is matched by the address of its Type.
    Sys::Object* MakeObject(const Type& type) {
        if (type.Is(Component::StaticType())) return SceneObject::Make()->AddComponent(type);
        if (&type == &SceneObject::StaticType()) return SceneObject::Make().Get();
        Ref<Sys::Object> made = type.Create();
        // When Create gives nothing, the first derived type that can be made serves, since a
        // derived object fits the pointer as well. Components are passed over because they need a
        // scene object to sit on.
        for (const Type* derived : type.Derived())
            if (!made && !derived->Is(Component::StaticType())) made = derived->Create();
        EXPECT_TRUE(made) << type.fullName;
        return objects.emplace_back(made).Get();
    }
    // number is the position of the argument, from 1, so the first two of one type differ: two
    // ints become 1 and 2, two texts "one" and "another". A bool is true at each position. The
    // fractions 0.5 and 0.25 are exact in binary, so they can be compared with == after the trip.
    // Types without a branch get their default value.
    template <class T> T Sample(int number) {
        if constexpr (std::is_pointer_v<T>) {
            // An Event is made with a name here, not through its Type as the other objects are.
            if constexpr (std::is_same_v<T, ::Skeleton::Event*>)
                return static_cast<T>(objects.emplace_back(New<::Skeleton::Event>("step")).Get());
            else
                return static_cast<T>(MakeObject(std::remove_pointer_t<T>::StaticType()));
        } else if constexpr (std::is_same_v<T, Text> || std::is_same_v<T, std::string_view>)
            return number == 1 ? "one" : "another";
        else if constexpr (std::is_same_v<T, std::optional<Text>>)
            return Text("path");
        else if constexpr (std::is_same_v<T, const Type&>)
            return Camera::StaticType();
        else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
            return static_cast<T>(number);
        else if constexpr (std::is_same_v<T, Color> || std::is_same_v<T, Quaternion> || std::is_same_v<T, Vector4>)
            return {0.5f, 0.25f, 1, 0};
        else if constexpr (std::is_same_v<T, Rect> || std::is_same_v<T, RectOffset>)
            return {1, 2, 3, 4};
        else if constexpr (std::is_same_v<T, Vector2>)
            return {1, 2};
        else if constexpr (std::is_same_v<T, Vector3>)
            return {1, 2, 3};
        else
            return {};
    }

    // index counts from 1 like the Lua table, and path only names the type in a failure. For
    // pointers == compares addresses, so the very object that was sent must arrive, not an equal
    // one.
    template <class A> void ExpectSame(const A& sample, int index, const std::string& path) {
        using V = std::remove_cvref_t<A>;
        // Looked up after each call, because answer puts a new table into seen every time.
        const Script::Table seen = state->FindTable("seen");
        // A Type is compared within Lua against typeof(Engine.Camera), the one value Sample gives
        // for it.
        if constexpr (std::is_same_v<V, Type>)
            EXPECT_EQ(Get("tostring(seen[" + std::to_string(index) + "] == typeof(Engine.Camera))"), "true") << path;
        else if constexpr (std::equality_comparable<V>)
            EXPECT_TRUE(seen.Get<V>(index) == sample) << path << " argument " << index;
        else
            EXPECT_TRUE(Get<bool>("seen[" + std::to_string(index) + "] ~= nil")) << path << " argument " << index;
    }

    template <class R, class... A, size_t... I> void Call(const std::string& path, std::index_sequence<I...>) {
        // Kept in one tuple so that the call and the comparison use the same values; asking Sample
        // again would make new objects. A const Type& stays a reference in it.
        const std::tuple<A...> samples{Sample<A>(I + 1)...};
        // path is at the same time the script expression for the type: "Sys.Predicate_int" runs as
        // made = Sys.Predicate_int(answer).
        Run("made = " + path + "(answer)");
        const auto made = state->FindTable("_G").Get<Delegate<R(A...)>>("made"); // raises if its arguments are others
        if constexpr (std::is_void_v<R>)
            made(std::get<I>(samples)...);
        else {
            // Has to be set before the call, as answer returns the global result.
            // Sys.Comparison_int, for example, is called with 1 and 2 and must give back 1.
            const R result = Sample<R>(1);
            state->SetGlobal("result", result);
            EXPECT_TRUE(made(std::get<I>(samples)...) == result) << path;
        }
        // An argument too many would pass the comparisons below, which look only at the expected
        // indices.
        EXPECT_EQ(Get<int>("count"), static_cast<int>(sizeof...(A))) << path;
        (ExpectSame(std::get<I>(samples), I + 1, path), ...);
    }
    // The function pointer is null and never called. It lets the compiler take R and A out of the
    // Signature that Try has only as a whole.
    template <class R, class... A> void TryOne(const std::string& path, R (*)(A...)) {
        Call<R, A...>(path, std::index_sequence_for<A...>());
    }
    template <class Signature> void Try(const std::string& paths) {
        std::istringstream words(paths);
        for (std::string path; words >> path;) {
            // Noted before the call, so a type that fails is reported as failing and not a second
            // time as untried.
            tried.insert(path);
            // Caught for each name by itself, so one type that raises leaves the remaining ones to
            // be tried.
            try {
                TryOne(path, static_cast<Signature*>(nullptr));
            } catch (const std::exception& error) {
                ADD_FAILURE() << path << ": " << error.what();
            }
        }
    }
};

TEST_F(DelegateTypeTest, ScriptsGetAllArgumentsAndGiveTheResult) {
    // Names are split at white space, so a continued string literal has to begin with a space, or
    // the name before it and the first one in it would run together.
    Try<void()>("Sys.Action Engine.Events.EngineAction Tweening.TweenCallback Engine.Canvas.WillRenderCanvases"
                " SrpEngine.Modules.NetClient.DisconnectDelegate ListViewCell.RefreshCell"
                " Touch.GestureInput.GestureInputIsReadyHandler Engine.AI.NavMesh.OnNavMeshPreUpdate"
                " Engine.Application.LowMemoryCallback");
    Try<bool(int)>("Sys.Predicate_int");
    Try<void(bool)>("Sys.Action_bool Engine.Events.EngineAction_bool SrpEngine.Modules.NetClient.ConnectDelegate");
    Try<void(int)>("Sys.Action_int Engine.Events.EngineAction_int Tweening.Core.DOSetter_int Tweening.TweenCallback_int"
                   " Engine.AudioClip.PCMSetPositionCallback");
    Try<int(int, int)>("Sys.Comparison_int");
    Try<int(int)>("Sys.Func_int_int");
    Try<float(int)>("ListViewDelegate.CellViewSizeDelegate ListViewSimpleDelegate.CellSizeDelegate");
    Try<void(float)>("Sys.Action_float Engine.Events.EngineAction_float Tweening.Core.DOSetter_float");
    Try<void(Text)>("Sys.Action_string Engine.Events.EngineAction_string Tweening.Core.DOSetter_string"
                    " SrpEngine.Modules.AssetABDelegateLoader.ReleaseAssetBundleDelegate");
    Try<void(int, float, float)>("Sys.Action_int_float_float");
    Try<void(Text, AnimatorStateInfo)>("Sys.Action_string_AnimatorStateInfo");
    Try<void(bool, Text)>("Sys.Action_bool_string");
    // The native signature has to match the bound one, hence std::string_view here and std::string
    // elsewhere. The view is of a string literal, so its text outlives the call.
    Try<void(std::string_view, int)>("NetClientExtensions.ReceiveMessageDelegate SrpEngine.Modules.NetClient.ReceiveDelegate");
    Try<float(float, float, float, float)>("Tweening.EaseFunction");
    Try<void(RectTransform*)>("Engine.RectTransform.ReapplyDrivenProperties");
    Try<void(Vector2)>("Engine.Events.EngineAction_Vector2 Tweening.Core.DOSetter_Vector2");
    // Called with "one", 2 and the character code 3; the result is code 1.
    Try<char16_t(Text, int, char16_t)>("Engine.UI.InputField.OnValidateInput");
    Try<void(Scene, LoadSceneMode)>("Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_LoadSceneMode");
    Try<void(Scene)>("Engine.Events.EngineAction_SceneManagement_Scene");
    Try<void(Scene, Scene)>("Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_Scene");
    Try<void(PlayableDirector*)>("Sys.Action_Playables_PlayableDirector");
    Try<void(AsyncOperation*)>("Sys.Action_AsyncOperation");
    Try<void(Texture2D*)>("Sys.Action_Texture2D");
    Try<void(RaycastHit)>("ClickManager.ClickGroundDelegate");
    Try<void(float, float)>("Sys.Action_float_float");
    Try<void(bool, int)>("Sys.Action_bool_int");
    Try<void(SceneObject*)>("Sys.Action_SceneObject ListenTrigger.TriggerEnterDelegate");
    Try<void(Camera*, Vector3, Quaternion)>("Sys.Action_Camera_Vector3_Quaternion");
    Try<void(Text, bool)>("SrpEngine.Modules.AssetABDelegateLoader.LoadAssetBundleDelegate");
    Try<void(Object*)>("Sys.Action_Object SrpEngine.Modules.AssetDelegateLoader.ReleaseObjectDelegate");
    // The six positions give "one", "another", "another", the Type of Camera, 5 and true, as 6
    // converts to true.
    Try<void(Text, Text, Text, const Type&, int, bool)>("SrpEngine.Modules.AssetDelegateLoader.LoadObjectDelegate");
    Try<void(EventSystems::PointerEventData*)>(
        "Kestrom.EventTriggerListener.PointerEventDelegate Engine.Events.EngineAction_EventSystems_PointerEventData");
    Try<void(EventSystems::BaseEventData*)>("Kestrom.EventTriggerListener.BaseEventDelegate");
    Try<void(EventSystems::AxisEventData*)>("Kestrom.EventTriggerListener.AxisEventDelegate");
    Try<void(Texture*)>("Sys.Action_Texture");
    Try<void(int, Text)>("Sys.Action_int_string");
    Try<void(bool, int, Text)>("Sys.Action_bool_int_string");
    Try<void(bool, Text, Text)>("Sys.Action_bool_string_string");
    // The strings are optional here, which makes this a different signature from one with two
    // Texts. Both samples hold a value.
    Try<void(std::optional<Text>, std::optional<Text>)>("Sys.Action_string_string");
    // The result is an object too: the script hands back the scene object from result, and the
    // address must be the same.
    Try<SceneObject*(int)>("Kestrom.ListView.GetCellDelegate");
    Try<int()>("Kestrom.ListView.CellCountDelegate ListViewDelegate.NumberOfCellsDelegate"
               " ListViewSimpleDelegate.NumberOfCellsDelegate PageViewSimpleDelegate.NumberOfCellsDelegate"
               " Tweening.Core.DOGetter_int");
    Try<Vector2(int)>("Kestrom.ListView.GetCellSizeDelegate");
    Try<void(int, SceneObject*)>("Kestrom.ListView.RecycleCellDelegate PageViewSimpleDelegate.CellRefreshDelegate"
                                 " PageViewSimpleDelegate.CellRecycleDelegate");
    Try<void(Sys::Object*, SceneObject*)>("UIDrag.DropCallBackAction");
    Try<TarvelScrollerCellView*(TarvelScroller*, int, int)>("ListViewDelegate.CellViewDelegate");
    Try<bool(float)>("Sys.Func_float_bool");
    Try<void(TarvelScrollerCellView*)>(
        "TarvelUI.TarvelScroller.CellViewVisibilityChangedDelegate TarvelUI.TarvelScroller.CellViewWillRecycleDelegate");
    Try<void(TarvelScroller*, Vector2, float)>("TarvelUI.TarvelScroller.ScrollerScrolledDelegate");
    Try<void(TarvelScroller*, int, int, TarvelScrollerCellView*)>("TarvelUI.TarvelScroller.ScrollerSnappedDelegate");
    Try<void(TarvelScroller*, bool)>("TarvelUI.TarvelScroller.ScrollerScrollingChangedDelegate"
                                     " TarvelUI.TarvelScroller.ScrollerTweeningChangedDelegate");
    Try<void(TarvelScroller*, int, int)>("TarvelUI.TarvelScroller.ScrollerScrollingEndDelegate");
    Try<void(TarvelScroller*, int)>("TarvelUI.TarvelScroller.ScrollerSnapJumpToCenterDelegate");
    Try<void(TarvelScroller*, float)>("TarvelUI.TarvelScroller.ScrollerScrollingDelegate");
    Try<void(Client::ListViewCell*, int, int)>("ListViewSimpleDelegate.CellRefreshDelegate");
    Try<void(SceneObject*, int)>("Sys.Action_SceneObject_int");
    // One signature, but each name is looked up and called as a type of its own, since a mistake
    // in binding one would not show in the others.
    Try<void(Touch::Gesture*)>(
        "Touch.GestureInput.TouchCancelHandler Touch.GestureInput.Cancel2FingersHandler"
        " Touch.GestureInput.TouchStartHandler Touch.GestureInput.TouchDownHandler Touch.GestureInput.TouchUpHandler"
        " Touch.GestureInput.SimpleTapHandler Touch.GestureInput.DoubleTapHandler Touch.GestureInput.LongTapStartHandler"
        " Touch.GestureInput.LongTapHandler Touch.GestureInput.LongTapEndHandler Touch.GestureInput.DragStartHandler"
        " Touch.GestureInput.DragHandler Touch.GestureInput.DragEndHandler Touch.GestureInput.SwipeStartHandler"
        " Touch.GestureInput.SwipeHandler Touch.GestureInput.SwipeEndHandler"
        " Touch.GestureInput.TouchStart2FingersHandler Touch.GestureInput.TouchDown2FingersHandler"
        " Touch.GestureInput.TouchUp2FingersHandler Touch.GestureInput.SimpleTap2FingersHandler"
        " Touch.GestureInput.DoubleTap2FingersHandler Touch.GestureInput.LongTapStart2FingersHandler"
        " Touch.GestureInput.LongTap2FingersHandler Touch.GestureInput.LongTapEnd2FingersHandler"
        " Touch.GestureInput.TwistHandler Touch.GestureInput.TwistEndHandler Touch.GestureInput.PinchHandler"
        " Touch.GestureInput.PinchInHandler Touch.GestureInput.PinchOutHandler Touch.GestureInput.PinchEndHandler"
        " Touch.GestureInput.DragStart2FingersHandler Touch.GestureInput.Drag2FingersHandler"
        " Touch.GestureInput.DragEnd2FingersHandler Touch.GestureInput.SwipeStart2FingersHandler"
        " Touch.GestureInput.Swipe2FingersHandler Touch.GestureInput.SwipeEnd2FingersHandler"
        " Touch.GestureInput.OverUIElementHandler Touch.GestureInput.UIElementTouchUpHandler");
    Try<void(Material*)>("Sys.Action_Material");
    Try<void(Text, Text, Object*)>("Engine.Events.EngineAction_string_string_Object");
    Try<void(::Skeleton::Engine::SkeletonGraphic*)>("Skeleton.Engine.UpdateBonesDelegate");
    Try<void(::Skeleton::Engine::MeshGeneratorBuffers)>("Skeleton.Engine.MeshGeneratorDelegate");
    Try<void(::Skeleton::TrackEntry*)>("Skeleton.AnimationState.TrackEntryDelegate");
    // The Event comes from its own branch in Sample, the TrackEntry from MakeObject.
    Try<void(::Skeleton::TrackEntry*, ::Skeleton::Event*)>("Skeleton.AnimationState.TrackEntryEventDelegate");
    Try<bool(Text)>("Sys.Predicate_string");
    Try<int(Text, Text)>("Sys.Comparison_string");
    Try<bool(Sprite*)>("Sys.Predicate_Sprite");
    Try<void(Sprite*)>("Sys.Action_Sprite");
    Try<int(Sprite*, Sprite*)>("Sys.Comparison_Sprite");
    Try<void(SpriteRenderer*)>("Engine.Events.EngineAction_SpriteRenderer");
    Try<void(ReflectionProbe*, Client::ReflectionProbeEvent)>("Sys.Action_ReflectionProbe_ReflectionProbe_ReflectionProbeEvent");
    Try<void(Cubemap*)>("Sys.Action_Cubemap");
    Try<float()>("Tweening.Core.DOGetter_float");
    Try<double()>("Tweening.Core.DOGetter_double");
    Try<void(double)>("Tweening.Core.DOSetter_double");
    Try<uint32_t()>("Tweening.Core.DOGetter_uint");
    Try<void(uint32_t)>("Tweening.Core.DOSetter_uint");
    Try<int64_t()>("Tweening.Core.DOGetter_long");
    Try<void(int64_t)>("Tweening.Core.DOSetter_long");
    Try<uint64_t()>("Tweening.Core.DOGetter_ulong");
    Try<void(uint64_t)>("Tweening.Core.DOSetter_ulong");
    Try<Text()>("Tweening.Core.DOGetter_string");
    Try<Vector2()>("Tweening.Core.DOGetter_Vector2");
    Try<Vector3()>("Tweening.Core.DOGetter_Vector3");
    Try<void(Vector3)>("Tweening.Core.DOSetter_Vector3");
    Try<Vector4()>("Tweening.Core.DOGetter_Vector4");
    Try<void(Vector4)>("Tweening.Core.DOSetter_Vector4");
    Try<Quaternion()>("Tweening.Core.DOGetter_Quaternion");
    Try<void(Quaternion)>("Tweening.Core.DOSetter_Quaternion");
    Try<Color()>("Tweening.Core.DOGetter_Color");
    Try<void(Color)>("Tweening.Core.DOSetter_Color");
    Try<Rect()>("Tweening.Core.DOGetter_Rect");
    Try<void(Rect)>("Tweening.Core.DOSetter_Rect");
    Try<RectOffset()>("Tweening.Core.DOGetter_RectOffset");
    Try<void(RectOffset)>("Tweening.Core.DOSetter_RectOffset");
    Try<void(Camera*)>("Engine.Camera.CameraCallback");
    Try<void(Text, bool, Text)>("Engine.Application.AdvertisingIdentifierCallback");
    Try<void(Text, Text, LogType)>("Engine.Application.LogCallback");
    Try<bool()>("Sys.Func_bool");
    Try<void(Client::PhysicsScene, Client::ModifiableContactPairs)>("Sys.Action_PhysicsScene_NativeArray_ModifiableContactPair");
    Try<void(Sys::Object*)>("Engine.AudioClip.PCMReaderCallback");
    Try<void(SceneObject*, int, int)>("UIBookList.CellRefreshDelegate");
    Try<void(VideoPlayer*)>("Engine.Video.VideoPlayer.EventHandler");
    Try<void(VideoPlayer*, Text)>("Engine.Video.VideoPlayer.ErrorEventHandler");
    Try<void(VideoPlayer*, double)>("Engine.Video.VideoPlayer.TimeEventHandler");
    Try<void(VideoPlayer*, int64_t)>("Engine.Video.VideoPlayer.FrameReadyEventHandler");

    // It gives as many arguments as there are.
    tried.insert("Kestrom.SignalDelegate");
    Run("made = Kestrom.SignalDelegate(answer)");
    state->FindTable("_G").Get<Delegate<void(const std::vector<Script::Any>&)>>("made")({1, Text("two"), true});
    EXPECT_TRUE(Get<bool>("count == 3 and seen[1] == 1 and seen[2] == 'two' and seen[3] == true"));

    // A newly bound delegate type fails here until its name is added above, under its native
    // signature.
    for (const auto& row : Client::ModuleTree::Rows())
        Client::ModuleTree::Each(row.module, row.delegates,
                                 [&](std::string_view, const std::string& fullName) { EXPECT_TRUE(tried.contains(fullName)) << fullName; });
}

} // namespace
