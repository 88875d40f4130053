/*
 * Holds the table that decides which classes and delegates scripts can find, and under which
 * module. A row gives a module, its classes and its delegates, each list being one string of names
 * parted by spaces; LuaBinder walks the rows in order. A plain name belongs to the row's module,
 * so Edge under Engine.RectTransform is Engine.RectTransform.Edge, while "I18N=Kestrom.I18N"
 * offers a type under a name of its own. Outer modules stand before nested ones, and rows with
 * empty lists, such as TarvelUI, supply a module that later rows build on.
 */
#include "binding/ModuleTree.h"

#include "engine/scene/SceneManager.h"

namespace Client {

// clang-format off
static constexpr ModuleTree::Row rows[] = {
    {"",
     "LuaConsole Debugger Projectile ProjectileSingle DropdownEx UtilClient MoveableObject CameraFollow GuideMask "
     "ClickManager ClickableObject ActorController ActorBlinker ActorAttachment AttachObject FollowTarget CGController "
     "Fazhen MipmapControl LimitSceneEffects UIJoystick FPSSampler ActorFadeout ActorAttachEffect UIPrefabLoader "
     "UIPrefabLoaderAsync GameLayers QualityBudget CameraShake ZipUtils QingGongState ActorQingGongObject RoleType SwayChain "
     "SwayChainCollider AssetABDelegateLoader=SrpEngine.Modules.AssetABDelegateLoader "
     "AssetDelegateLoader=SrpEngine.Modules.AssetDelegateLoader Loaders=SrpEngine.Modules.Loaders "
     "KestromRenderer=Kestrom.KestromRenderer AssetID=Kestrom.AssetID I18N=Kestrom.I18N Scheduler=Kestrom.Scheduler "
     "UINameTable=Kestrom.UINameTable UIEventTable=Kestrom.UIEventTable SignalHandle=Kestrom.SignalHandle "
     "UIVariableTable=Kestrom.UIVariableTable UIVariable=Kestrom.UIVariable AccordionElement=Kestrom.AccordionElement "
     "UI3DDisplay=Kestrom.UI3DDisplay UIFollowTarget=Kestrom.UIFollowTarget AssetBundleFileInfo=Kestrom.AssetBundleFileInfo "
     "EventTriggerListener=Kestrom.EventTriggerListener UIGrayscale=Kestrom.UIGrayscale MinimapCamera=Kestrom.MinimapCamera "
     "SortingOrderOverrider=Kestrom.SortingOrderOverrider RichTextGroup=Kestrom.RichTextGroup "
     "RichTextGroup2=Kestrom.RichTextGroup2 NodePrefabList NodePrefabElement FontTextureReBuild SceneOptimizeMgr "
     "OverrideOrderGroupMgr LuaUInt64 CircleRawImage=Kestrom.CircleRawImage TexturePool=Kestrom.TexturePool "
     "InstantiateQueue=Kestrom.InstantiateQueue EffectControl=Kestrom.EffectControl DeviceTool=Kestrom.DeviceTool "
     "NetWorkState=Kestrom.NetWorkState WebView=Kestrom.WebView AudioRecorder=Kestrom.AudioRecorder "
     "AudioVoice=Kestrom.AudioVoice AudioPlayer=Kestrom.AudioPlayer ImagePicker=Kestrom.ImagePicker "
     "NetClient=SrpEngine.Modules.NetClient PageView=Kestrom.PageView QualityConfig=Kestrom.QualityConfig "
     "ChannelAgent=Kestrom.ChannelAgent ChannelUserInfo=Kestrom.ChannelUserInfo DialogManager=Kestrom.DialogManager "
     "LocalNotification=Kestrom.LocalNotification CalendarUnit=Kestrom.LocalNotification.CalendarUnit "
     "UIVariableBindSlider=Kestrom.UIVariableBindSlider SimpleShadow=Kestrom.SimpleShadow "
     "FlowLayoutGroup=Kestrom.FlowLayoutGroup UIGradient=Kestrom.UIGradient AudioItem=Kestrom.AudioItem "
     "AudioSourcePool=Kestrom.AudioSourcePool AudioDummyController=Kestrom.AudioDummyController "
     "AudioSingleController=Kestrom.AudioSingleController AudioSequenceController=Kestrom.AudioSequenceController "
     "UIImageMirror=Kestrom.UIImageMirror ClipboardTool=Kestrom.ClipboardTool ImageTool=Kestrom.ImageTool PostEffects MD5 "
     "MD52 StringUtil UIDrag CurveMove ListViewDelegate ListViewCell ListViewPageScroll ListViewPageScroll2 PostEffectHelper "
     "ListViewSimpleDelegate PageViewSimpleDelegate LoopScrollView ListenTrigger GameRoot GridFindWay "
     "GestureInput=Touch.GestureInput Gesture=Touch.Gesture ShrinkButton ApplicationBrightness OcclusionObject "
     "RuntimeAssetHelper EditorResourceMgr CharacterGhost StreamingAssets=Kestrom.StreamingAssets UIEffect EffectOrderGroup "
     "GameVersion ActorRender UIOverrideOrder UI3DModel MeshSprite BackgroundDome UIGrey EncryptMgr RuntimeGUIMgr "
     "QxAndroidHardwareTrackManager ObjectRefTable ShadowProjector CameraSnapshot UI3DShadow "
     "WriteHandle=RuntimeAssetHelper.WriteHandle AnimatorCullingMode=Engine.AnimatorCullingMode SafeAreaAdpater FloatTween "
     "UIAttachName UIFollowTarget DownloadHandlerBundle DownloadBufferMgr NavMeshFindWay AttachSkin=Game.AttachSkin "
     "AttachSkinObject=Game.AttachSkinObject CameraCullingDistance ShowFPS GaussianBlur SkinActorRender MaterialMgr QxGrass "
     "QxCelestialObject HightFogEffect CameraFadeInAndOut AttachTransform QxWaveEffect AnimatorStateListener NavColliderType "
     "GroundType NpcModelFovHack FixButtonComponent UIFollowDistance PenetratableDragEventListener SoftMaskable "
     "UiCameraSnapShot UiDrawBoardBlit UIBookList QxFurStartup SpriteAtlas=Engine.SpriteAtlas "
     "LuaMemProflier=SrpEngine.Analyze.LuaMemProflier ScriptProfile Bones BindBones SimpleCamera WebGLEmbedLuaProfile "
     "WarmupMgr CommonUtils QxHardwareTrackManager PostEffectBase MoveableObjCullingElement",
     ""},
    {"Engine",
     "LogType AssetBundleManifest RectTransform Canvas TextAnchor CanvasGroup Rect AnimatorStateInfo RuntimePlatform SystemLanguage "
     "RectTransformUtility ScriptableObject ShaderVariantCollection Debug PrimitiveType PlayerPrefs SystemInfo "
     "StaticBatchingUtility TextMesh AssetBundleCreateRequest AssetBundleRequest AssetBundle RectOffset Sprite "
     "SpriteRenderer ReflectionProbe Component Transform Light Material Camera AudioSource LineRenderer TrailRenderer "
     "TextAsset Behaviour ScriptBehaviour SceneObject TrackedReference Application ThreadPriority Physics Collider Time "
     "Texture Texture2D Shader Renderer WWW Screen CameraClearFlags AudioClip ParticleSystem AsyncOperation LightType "
     "SleepTimeout Animator RuntimeAnimatorController Input KeyCode SkinnedMeshRenderer SkinQuality Space GUIUtility "
     "AnimationBlendMode QueueMode PlayMode WrapMode QualitySettings RenderSettings Resources TextureFormat Matrix4x4 "
     "AnimatorUpdateMode ResourceRequest AudioBehaviour StateMachineBehaviour NetworkReachability",
     ""},
    {"Engine.RectTransform", "Edge", "ReapplyDrivenProperties"},
    {"Engine.ReflectionProbe", "ReflectionProbeEvent", ""},
    {"Engine.UI",
     "GridLayoutGroup Selectable Graphic Button ColorBlock Toggle ToggleGroup Text Image RawImage Outline ScrollRect "
     "InputField Dropdown Slider LayoutRebuilder LayoutElement HorizontalLayoutGroup VerticalLayoutGroup Shadow "
     "BaseMeshEffect GraphicRaycaster RectMask2D LayoutGroup MaskableGraphic HorizontalOrVerticalLayoutGroup",
     ""},
    {"Engine.UI.Selectable", "Transition", ""},
    {"Engine.UI.Button", "ButtonClickedEvent", ""},
    {"Engine.UI.Toggle", "ToggleEvent", ""},
    {"Engine.UI.Image", "Type", ""},
    {"Engine.UI.ScrollRect", "ScrollRectEvent", ""},
    {"Engine.UI.InputField", "SubmitEvent OnChangeEvent", "OnValidateInput"},
    {"Engine.UI.Dropdown", "OptionData DropdownEvent", ""},
    {"Engine.UI.Slider", "SliderEvent Direction", ""},
    {"Engine.Events",
     "EngineEventBase EngineEvent EngineEvent_bool=Engine.Events.EngineEvent<bool> "
     "EngineEvent_Vector2=Engine.Events.EngineEvent<Vector2> EngineEvent_string=Engine.Events.EngineEvent<string> "
     "EngineEvent_int=Engine.Events.EngineEvent<int> EngineEvent_float=Engine.Events.EngineEvent<float>",
     "EngineAction EngineAction_bool EngineAction_Vector2 EngineAction_string EngineAction_int EngineAction_float "
     "EngineAction_SceneManagement_Scene_SceneManagement_LoadSceneMode "
     "EngineAction_Scene_LoadSceneMode=Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_LoadSceneMode "
     "EngineAction_SceneManagement_Scene EngineAction_Scene=Engine.Events.EngineAction_SceneManagement_Scene "
     "EngineAction_SceneManagement_Scene_SceneManagement_Scene "
     "EngineAction_Scene_Scene=Engine.Events.EngineAction_SceneManagement_Scene_SceneManagement_Scene "
     "EngineAction_string_string_Object EngineAction_SpriteRenderer EngineAction_EventSystems_PointerEventData "
     "EngineAction_PointerEventData=Engine.Events.EngineAction_EventSystems_PointerEventData"},
    {"Engine.EventSystems",
     "EventTrigger PointerEventData BaseEventData AxisEventData UIBehaviour AbstractEventData BaseRaycaster",
     ""},
    {"Engine.SceneManagement", "SceneManager LoadSceneMode Scene", ""},
    {"Engine.Audio", "AudioMixer", ""},
    {"Engine.Profiling", "Profiler", ""},
    {"Engine.Playables", "PlayableDirector PlayState", ""},
    {"Engine.Networking",
     "WebRequest DownloadHandler DownloadHandlerAssetBundle WebRequestAsyncOperation DownloadHandlerScript",
     ""},
    {"Engine.Networking.WebRequest", "Result", ""},
    {"Engine.AI",
     "NavMesh NavMeshData NavMeshLinkData NavMeshObstacle NavMeshObstacleShape",
     ""},
    {"Engine.AI.NavMesh", "", "OnNavMeshPreUpdate"},
    {"Engine.Rendering", "Volume GraphicsDeviceType", ""},
    {"Engine.Video", "VideoPlayer", ""},
    {"Engine.Video.VideoPlayer", "", "EventHandler ErrorEventHandler TimeEventHandler FrameReadyEventHandler"},
    {"Engine.Canvas", "", "WillRenderCanvases"},
    {"Engine.Camera", "", "CameraCallback"},
    {"Engine.Application", "", "AdvertisingIdentifierCallback LowMemoryCallback LogCallback"},
    {"Engine.AudioClip", "", "PCMReaderCallback PCMSetPositionCallback"},
    {"Kestrom",
     "CircleImage ListView CameraEnvLighting LoadRawImageURL "
     "Singleton_FontTextureReBuild=Kestrom.Singleton<FontTextureReBuild> "
     "Singleton_OverrideOrderGroupMgr=Kestrom.Singleton<OverrideOrderGroupMgr> "
     "Singleton_Kestrom_TexturePool=Kestrom.Singleton<Kestrom.TexturePool> UIVariableBind "
     "Singleton_RuntimeGUIMgr=Kestrom.Singleton<RuntimeGUIMgr> Singleton_MaterialMgr=Kestrom.Singleton<MaterialMgr>",
     "SignalDelegate"},
    {"Kestrom.EventTriggerListener", "", "PointerEventDelegate BaseEventDelegate AxisEventDelegate"},
    {"Kestrom.ListView", "", "GetCellDelegate CellCountDelegate GetCellSizeDelegate RecycleCellDelegate"},
    {"UIJoystick", "JoystickMode", ""},
    {"Sys",
     "GC Uri",
     "Action Predicate_int Action_bool Action_int Comparison_int Func_int_int Action_float Action_string "
     "Action_int_float_float Action_string_AnimatorStateInfo Action_bool_string Action_Playables_PlayableDirector "
     "Action_PlayableDirector=Sys.Action_Playables_PlayableDirector Action_AsyncOperation Action_Texture2D "
     "Action_float_float Action_bool_int Action_SceneObject Action_Camera_Vector3_Quaternion Action_Object Action_Texture "
     "Action_int_string Action_bool_int_string Action_bool_string_string Action_string_string Func_float_bool "
     "Action_SceneObject_int Action_Material Predicate_string Comparison_string Predicate_Sprite Action_Sprite "
     "Comparison_Sprite Action_ReflectionProbe_ReflectionProbe_ReflectionProbeEvent Action_Cubemap Func_bool "
     "Action_PhysicsScene_NativeArray_ModifiableContactPair "
     "Action_PhysicsScene_Collections_NativeArray_ModifiableContactPair=Sys.Action_PhysicsScene_NativeArray_ModifiableContactPair"},
    {"Sys.IO", "Directory SearchOption File Path", ""},
    {"Sys.Collections", "", ""},
    {"Sys.Collections.Generic", "List_string=Sys.Collections.Generic.List<string> List_Sprite=Sys.Collections.Generic.List<Sprite>", ""},
    {"TarvelUI", "", ""},
    {"TarvelUI.TarvelScroller",
     "TarvelScroller TarvelScrollerCellView",
     "CellViewVisibilityChangedDelegate CellViewWillRecycleDelegate ScrollerScrolledDelegate ScrollerSnappedDelegate "
     "ScrollerScrollingChangedDelegate ScrollerTweeningChangedDelegate ScrollerScrollingEndDelegate "
     "ScrollerSnapJumpToCenterDelegate ScrollerScrollingDelegate"},
    {"TarvelUI.TarvelScroller.TarvelScroller", "TweenType", ""},
    {"Touch", "BaseFinger", ""},
    {"Touch.GestureInput",
     "EvtType",
     "TouchCancelHandler Cancel2FingersHandler TouchStartHandler TouchDownHandler TouchUpHandler SimpleTapHandler "
     "DoubleTapHandler LongTapStartHandler LongTapHandler LongTapEndHandler DragStartHandler DragHandler DragEndHandler "
     "SwipeStartHandler SwipeHandler SwipeEndHandler TouchStart2FingersHandler TouchDown2FingersHandler "
     "TouchUp2FingersHandler SimpleTap2FingersHandler DoubleTap2FingersHandler LongTapStart2FingersHandler "
     "LongTap2FingersHandler LongTapEnd2FingersHandler TwistHandler TwistEndHandler PinchHandler PinchInHandler "
     "PinchOutHandler PinchEndHandler DragStart2FingersHandler Drag2FingersHandler DragEnd2FingersHandler "
     "SwipeStart2FingersHandler Swipe2FingersHandler SwipeEnd2FingersHandler GestureInputIsReadyHandler OverUIElementHandler "
     "UIElementTouchUpHandler"},
    {"GestureInput", "SwipeDirection=Touch.GestureInput.SwipeDirection", ""},
    {"OcclusionObject", "OcclusionItme", ""},
    {"EmojiTextSpace", "EmojiText", ""},
    {"Skeleton", "AnimationState TrackEntry", ""},
    {"Skeleton.Engine", "SkeletonGraphic", "UpdateBonesDelegate MeshGeneratorDelegate"},
    {"Skeleton.AnimationState", "", "TrackEntryDelegate TrackEntryEventDelegate"},
    {"Tweening",
     "TweenSystem Tween Sequence Tweener LoopType PathMode PathType RotateMode Ease UpdateType",
     "TweenCallback EaseFunction TweenCallback_int"},
    {"Tweening.Core",
     "TweenerCore_float_float_FloatOptions=Tweening.Core.TweenerCore<float,float,FloatOptions>",
     "DOSetter_float TweenSetter_float=Tweening.Core.DOSetter_float DOGetter_float "
     "TweenGetter_float=Tweening.Core.DOGetter_float DOGetter_double TweenGetter_double=Tweening.Core.DOGetter_double "
     "DOSetter_double TweenSetter_double=Tweening.Core.DOSetter_double DOGetter_int "
     "TweenGetter_int=Tweening.Core.DOGetter_int DOSetter_int TweenSetter_int=Tweening.Core.DOSetter_int DOGetter_uint "
     "TweenGetter_uint=Tweening.Core.DOGetter_uint DOSetter_uint TweenSetter_uint=Tweening.Core.DOSetter_uint DOGetter_long "
     "TweenGetter_long=Tweening.Core.DOGetter_long DOSetter_long TweenSetter_long=Tweening.Core.DOSetter_long DOGetter_ulong "
     "TweenGetter_ulong=Tweening.Core.DOGetter_ulong DOSetter_ulong TweenSetter_ulong=Tweening.Core.DOSetter_ulong "
     "DOGetter_string TweenGetter_string=Tweening.Core.DOGetter_string DOSetter_string "
     "TweenSetter_string=Tweening.Core.DOSetter_string DOGetter_Vector2 TweenGetter_Vector2=Tweening.Core.DOGetter_Vector2 "
     "DOSetter_Vector2 TweenSetter_Vector2=Tweening.Core.DOSetter_Vector2 DOGetter_Vector3 "
     "TweenGetter_Vector3=Tweening.Core.DOGetter_Vector3 DOSetter_Vector3 TweenSetter_Vector3=Tweening.Core.DOSetter_Vector3 "
     "DOGetter_Vector4 TweenGetter_Vector4=Tweening.Core.DOGetter_Vector4 DOSetter_Vector4 "
     "TweenSetter_Vector4=Tweening.Core.DOSetter_Vector4 DOGetter_Quaternion "
     "TweenGetter_Quaternion=Tweening.Core.DOGetter_Quaternion DOSetter_Quaternion "
     "TweenSetter_Quaternion=Tweening.Core.DOSetter_Quaternion DOGetter_Color TweenGetter_Color=Tweening.Core.DOGetter_Color "
     "DOSetter_Color TweenSetter_Color=Tweening.Core.DOSetter_Color DOGetter_Rect "
     "TweenGetter_Rect=Tweening.Core.DOGetter_Rect DOSetter_Rect TweenSetter_Rect=Tweening.Core.DOSetter_Rect "
     "DOGetter_RectOffset TweenGetter_RectOffset=Tweening.Core.DOGetter_RectOffset DOSetter_RectOffset "
     "TweenSetter_RectOffset=Tweening.Core.DOSetter_RectOffset"},
    {"Game", "LoadRawImage SceneObjectAttach", ""},
    {"Game.Scripts", "", ""},
    {"Game.Scripts.CG", "PlayableDirectorRebind", ""},
    {"QxPostProcessing",
     "QxDepthOfField QxPostProcessProfile QxWave QxBloom QxColorGrading QxFloatParameter QxPostProcessEffectSettings "
     "QxParameterOverride_float=QxPostProcessing.QxParameterOverride<float> QxParameterOverride",
     ""},
    {"SrpEngine", "SrpMatHeightFog TextWarmupSetting", ""},
    {"SrpEngine.Modules", "", ""},
    {"SrpEngine.Modules.AssetABDelegateLoader", "", "LoadAssetBundleDelegate ReleaseAssetBundleDelegate"},
    {"SrpEngine.Modules.AssetDelegateLoader", "", "LoadObjectDelegate ReleaseObjectDelegate"},
    {"SrpEngine.Modules.NetClient", "", "DisconnectDelegate ReceiveDelegate ConnectDelegate"},
    {"Old", "", ""},
    {"Old.SRP", "QxRadialBlur", ""},
    {"NetClientExtensions", "", "ReceiveMessageDelegate"},
    {"ClickManager", "", "ClickGroundDelegate"},
    {"UIDrag", "", "DropCallBackAction"},
    {"ListViewDelegate", "", "NumberOfCellsDelegate CellViewSizeDelegate CellViewDelegate"},
    {"ListViewCell", "", "RefreshCell"},
    {"ListViewSimpleDelegate", "", "NumberOfCellsDelegate CellSizeDelegate CellRefreshDelegate"},
    {"PageViewSimpleDelegate", "", "NumberOfCellsDelegate CellRefreshDelegate CellRecycleDelegate"},
    {"ListenTrigger", "", "TriggerEnterDelegate"},
    {"UIBookList", "", "CellRefreshDelegate"},
};
// clang-format on

std::span<const ModuleTree::Row> ModuleTree::Rows() { return rows; }

// Lists classes that LuaBinder enters through EnterOnRequire instead of EnterClass, after all rows
// are done. The names are bare because the caller supplies the module Engine, so AnimationState
// here means Engine.AnimationState and not the one in the Skeleton row. None of them stands in the
// Engine row as well; a class that moves from one list to the other should be taken out of the
// first. The view points to a string literal and so stays valid after the return.
std::string_view ModuleTree::OnRequire() {
    // The compiler joins neighbouring literals without adding anything, so each piece but the last
    // must end with a space. Without the one after Animation, the list would hold a single name
    // AnimationAnimationClip, and both classes would be lost to scripts. The same holds for the
    // long lists in the rows.
    return "MeshRenderer BoxCollider MeshCollider SphereCollider CharacterController CapsuleCollider Animation "
           "AnimationClip AnimationState SkinWeights RenderTexture Rigidbody";
}

} // namespace Client
