/*
 * Packs an enumeration type and one of its values into a single int and finds the type again from
 * such a number. Each type owns a block of 20000 numbers that starts at its key, and KeyOf and
 * TypeOf both search the same constant table, one by name and one by block. Keys are multiples of
 * the interval, so blocks never overlap and the order of the entries doesn't affect a result. Some
 * blocks are left out, such as 880000, 900000 and 2360000, and numbers in them belong to no type.
 * Changing a key changes the meaning of every number already built from it.
 */
#include "binding/EnumSettings.h"

#include "engine/scene/SceneManager.h"

namespace Client {

// clang-format off
static constexpr EnumSettings::Entry entries[] = {
    {0, "Engine.SceneManagement.LoadSceneMode"}, {20000, "Engine.ReflectionProbe.ReflectionProbeEvent"}, {40000, "Engine.LogType"},
    {60000, "Engine.RectTransform.Edge"}, {80000, "Engine.RenderMode"}, {100000, "Engine.AdditionalCanvasShaderChannels"},
    {120000, "Engine.TextAnchor"}, {140000, "Engine.UI.GridLayoutGroup.Corner"}, {160000, "Engine.UI.GridLayoutGroup.Axis"},
    {180000, "Engine.UI.GridLayoutGroup.Constraint"}, {200000, "Engine.Events.EngineEventCallState"},
    {220000, "Engine.UI.Selectable.Transition"}, {240000, "Engine.UI.Toggle.ToggleTransition"}, {260000, "Engine.HorizontalWrapMode"},
    {280000, "Engine.VerticalWrapMode"}, {300000, "Engine.FontStyle"}, {320000, "Engine.UI.Image.Type"},
    {340000, "Engine.UI.Image.FillMethod"}, {360000, "Engine.UI.ScrollRect.MovementType"},
    {380000, "Engine.UI.ScrollRect.ScrollbarVisibility"}, {400000, "Engine.UI.InputField.ContentType"},
    {420000, "Engine.UI.InputField.LineType"}, {440000, "Engine.UI.InputField.InputType"}, {460000, "Engine.TouchScreenKeyboardType"},
    {480000, "Engine.UI.InputField.CharacterValidation"}, {500000, "Engine.UI.Slider.Direction"}, {520000, "Engine.RuntimePlatform"},
    {540000, "Engine.EventSystems.PointerEventData.InputButton"}, {560000, "Engine.EventSystems.MoveDirection"},
    {580000, "Engine.PrimitiveType"}, {600000, "Engine.Experimental.Rendering.GraphicsFormat"}, {620000, "Engine.BatteryStatus"},
    {640000, "Engine.OperatingSystemFamily"}, {660000, "Engine.DeviceType"}, {680000, "Engine.Rendering.GraphicsDeviceType"},
    {700000, "Engine.Rendering.RenderingThreadingMode"}, {720000, "Engine.Rendering.CopyTextureSupport"}, {740000, "Engine.NPOTSupport"},
    {760000, "Engine.HDRDisplaySupportFlags"}, {780000, "Engine.Audio.AudioMixerUpdateMode"}, {800000, "Engine.Playables.PlayState"},
    {820000, "Engine.Playables.DirectorWrapMode"}, {840000, "Engine.Playables.DirectorUpdateMode"}, {860000, "Engine.TextAlignment"},
    {920000, "UIJoystick.JoystickMode"}, {940000, "QingGongState"}, {960000, "RoleType"}, {980000, "SwayChain.FreezeAxis"},
    {1000000, "SwayChainCollider.Direction"}, {1020000, "SwayChainCollider.Bound"}, {1040000, "Engine.SystemLanguage"},
    {1060000, "Kestrom.UIVariableType"}, {1080000, "Kestrom.LocalNotification.CalendarUnit"},
    {1100000, "Kestrom.UIVariableBindSlider.TweenType"}, {1120000, "Kestrom.UIGradient.GradientModeEnum"},
    {1140000, "Kestrom.UIGradient.GradientDirectionEnum"}, {1160000, "Kestrom.UIGradient.ColorModeEnum"},
    {1180000, "Kestrom.UIImageMirror.MirrorModeType"}, {1200000, "Sys.GCNotificationStatus"},
    {1220000, "TarvelUI.TarvelScroller.TarvelScroller.CellViewPositionEnum"},
    {1240000, "TarvelUI.TarvelScroller.TarvelScroller.ScrollDirectionEnum"},
    {1260000, "TarvelUI.TarvelScroller.TarvelScroller.TweenType"},
    {1280000, "TarvelUI.TarvelScroller.TarvelScroller.ScrollbarVisibilityEnum"}, {1300000, "Engine.Rendering.AmbientMode"},
    {1320000, "Touch.GestureInput.GesturePriority"}, {1340000, "Touch.GestureInput.DoubleTapDetection"},
    {1360000, "Touch.GestureInput.TwoFingerPickMethod"}, {1380000, "Engine.KeyCode"}, {1400000, "Engine.TouchType"},
    {1420000, "Touch.GestureInput.SwipeDirection"}, {1440000, "Touch.GestureInput.EvtType"}, {1460000, "Sys.IO.SearchOption"},
    {1480000, "Sys.IO.FileAttributes"}, {1500000, "Engine.Networking.WebRequest.Result"}, {1520000, "Engine.SpritePackingMode"},
    {1540000, "Engine.SpritePackingRotation"}, {1560000, "Engine.UI.GraphicRaycaster.BlockingObjects"},
    {1580000, "EmojiTextSpace.LineMode"}, {1600000, "SrpEngine.AttributeFlag"}, {1620000, "Engine.AnimatorCullingMode"},
    {1640000, "Engine.SpriteDrawMode"}, {1660000, "Engine.SpriteTileMode"}, {1680000, "Engine.SpriteMaskInteraction"},
    {1700000, "Engine.SpriteSortPoint"}, {1720000, "Engine.Rendering.ReflectionProbeClearFlags"},
    {1740000, "Engine.Rendering.ReflectionProbeMode"}, {1760000, "Engine.Rendering.ReflectionProbeRefreshMode"},
    {1780000, "Engine.Rendering.ReflectionProbeTimeSlicingMode"}, {1800000, "Tweening.UpdateType"}, {1820000, "Tweening.AutoPlay"},
    {1840000, "Tweening.LoopType"}, {1860000, "Tweening.Ease"}, {1880000, "Tweening.LogBehaviour"}, {1900000, "Tweening.PathMode"},
    {1920000, "Tweening.PathType"}, {1940000, "Tweening.RotateMode"}, {1960000, "Engine.LightType"}, {1980000, "Engine.LightShape"},
    {2000000, "Engine.LightShadowCasterMode"}, {2020000, "Engine.LightShadows"}, {2040000, "Engine.Rendering.LightShadowResolution"},
    {2060000, "Engine.LightRenderMode"}, {2080000, "Engine.MaterialGlobalIlluminationFlags"}, {2100000, "Engine.RigidbodyConstraints"},
    {2120000, "Engine.CollisionDetectionMode"}, {2140000, "Engine.RigidbodyInterpolation"}, {2160000, "Engine.RenderingPath"},
    {2180000, "Engine.Rendering.OpaqueSortMode"}, {2200000, "Engine.TransparencySortMode"}, {2220000, "Engine.CameraType"},
    {2240000, "Engine.CameraClearFlags"}, {2260000, "Engine.DepthTextureMode"}, {2280000, "Engine.Camera.GateFitMode"},
    {2300000, "Engine.StereoTargetEyeMask"}, {2320000, "Engine.Camera.MonoOrStereoscopicEye"},
    {2340000, "Engine.Camera.SceneViewFilterMode"}, {2380000, "Engine.AudioVelocityUpdateMode"}, {2400000, "Engine.AudioRolloffMode"},
    {2420000, "Engine.LineTextureMode"}, {2440000, "Engine.LineAlignment"}, {2460000, "GroundType"},
    {2480000, "Engine.StackTraceLogType"}, {2500000, "Engine.ApplicationInstallMode"}, {2520000, "Engine.ApplicationSandboxType"},
    {2540000, "Engine.ThreadPriority"}, {2560000, "Engine.NetworkReachability"}, {2580000, "Engine.AnisotropicFiltering"},
    {2600000, "Engine.Rendering.TextureDimension"}, {2620000, "Engine.TextureWrapMode"}, {2640000, "Engine.FilterMode"},
    {2660000, "Engine.TextureFormat"}, {2680000, "Engine.Rendering.ShaderPropertyType"},
    {2700000, "Engine.Rendering.ShaderPropertyFlags"}, {2720000, "Engine.Rendering.ShadowCastingMode"},
    {2740000, "Engine.MotionVectorGenerationMode"}, {2760000, "Engine.Rendering.LightProbeUsage"},
    {2780000, "Engine.Rendering.ReflectionProbeUsage"}, {2800000, "Engine.Experimental.Rendering.RayTracingMode"},
    {2820000, "Engine.FullScreenMode"}, {2840000, "Engine.ScreenOrientation"}, {2860000, "Engine.AudioClipLoadType"},
    {2880000, "Engine.AudioDataLoadState"}, {2900000, "Engine.AnimatorUpdateMode"}, {2920000, "Engine.AnimatorRecorderMode"},
    {2940000, "Engine.IMECompositionMode"}, {2960000, "Engine.DeviceOrientation"}, {2980000, "Engine.SkinQuality"},
    {3000000, "Engine.GraphicsBuffer.Target"}, {3020000, "Engine.Space"}, {3040000, "Engine.MeshColliderCookingOptions"},
    {3060000, "Engine.CollisionFlags"}, {3080000, "Engine.WrapMode"}, {3100000, "Engine.AnimationCullingType"},
    {3120000, "Engine.AnimationBlendMode"}, {3140000, "Engine.QueueMode"}, {3160000, "Engine.PlayMode"},
    {3180000, "Engine.ShadowQuality"}, {3200000, "Engine.ShadowProjection"}, {3220000, "Engine.ShadowResolution"},
    {3240000, "Engine.ShadowmaskMode"}, {3260000, "Engine.SkinWeights"}, {3280000, "Engine.ColorSpace"}, {3300000, "Engine.FogMode"},
    {3320000, "Engine.Rendering.DefaultReflectionMode"}, {3340000, "Engine.VRTextureUsage"}, {3360000, "Engine.RenderTextureMemoryless"},
    {3380000, "Engine.RenderTextureFormat"}, {3400000, "Sys.UriHostNameType"}, {3420000, "Engine.AI.NavMeshObstacleShape"},
    {3440000, "SrpEngine.CameraTagFlag"}, {3460000, "SrpEngine.PassEvent"}, {3480000, "Engine.Video.VideoSource"},
    {3500000, "Engine.Video.VideoRenderMode"}, {3520000, "Engine.Video.VideoAspectRatio"}, {3540000, "Engine.Video.Video3DLayout"},
    {3560000, "Engine.Video.VideoTimeSource"}, {3580000, "Engine.Video.VideoTimeReference"},
    {3600000, "Engine.Video.VideoAudioOutputMode"},
};
// clang-format on

std::span<const EnumSettings::Entry> EnumSettings::Entries() { return entries; }

// Finds a key by comparing full names exactly, so "Engine.KeyCode" gives 1380000 while a bare
// "KeyCode" gives -1. A caller adds the value to the key: 1380000 + 27 = 1380027. Only values from
// 0 to 19999 lead back to the same type, as a negative or larger one lands in another block.
int EnumSettings::KeyOf(std::string_view type) {
    // A linear search that compares strings entry by entry, so types near the end of the table
    // cost the most, and an unknown name costs a pass over the whole table.
    for (const Entry& entry : entries)
        if (entry.type == type) return entry.key;
    // Can't be mistaken for a key, since the lowest key is 0. Callers must test for it before
    // adding a value: -1 + 1 is 0, which is a valid number of
    // Engine.SceneManagement.LoadSceneMode.
    return -1;
}

// Finds the type whose block holds the number. For 1380027 that is Engine.KeyCode, since 1380000
// <= 1380027 < 1400000, and taking the key off again leaves the value 27. It doesn't check that
// the enumeration has such a value. The returned view points to a string literal, so it stays
// valid for the whole run.
std::string_view EnumSettings::TypeOf(int id) {
    // The lower bound is included and the upper one is not: 19999 still belongs to the first
    // entry, and 20000 to the second. Both bounds are needed because of the blocks left out; with
    // the lower one alone, 880000 would pass for a value of Engine.TextAlignment.
    for (const Entry& entry : entries)
        if (id >= entry.key && id < entry.key + interval) return entry.type;
    // Reached for negative numbers, for numbers in a block that was left out, and from 3620000
    // upwards, where the last block ends. The -1 that KeyOf gives for an unknown type therefore
    // ends up here as well.
    return {};
}

} // namespace Client
