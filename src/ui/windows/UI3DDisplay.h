#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/ui/events/EventReceiver.h"
#include "engine/ui/graphics/Image.h"

namespace Kestrom {

using namespace Engine;

// Shows a single thing as a picture, which a camera of its own takes. A finger turns it.
class UI3DDisplay : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(UI3DDisplay, ScriptBehaviour)

public:
    struct View {
        Vector3 position; // of the camera, seen from its parent; the thing is moved by `offset`, and the camera with it
        Quaternion rotation;
        bool isOrthographic = false;
        float orthographicSize = 0, fieldOfView = 40, near = 0.3f, far = 500;
        Vector3 offset;
    };

    Ref<UI::RawImage> displayImage; // the one beside it, unless another is named
    Ref<Camera> displayCamera;
    Ref<Transform> fitScaleRoot; // keeps the thing's size whatever the scale of the screen is

    void Display(SceneObject& displayObject, const Camera& lookCamera); // as that camera would see it
    void Display(SceneObject& displayObject, const View& view);
    void DisplayPerspective(SceneObject& displayObject, const Vector3& position, const Vector3& rotation, float fieldOfView = 40,
                            float near = 0.3f, float far = 500, const Vector3& offset = {});
    void DisplayOrthographic(SceneObject& displayObject, const Vector3& position, const Vector3& rotation, float orthographicSize = 200,
                             float near = 0.3f, float far = 200);
    void ClearDisplay();

    void ResetRotation(); // by fingers
    void SetRotation(const Vector3& rotation);
    void SetScale(const Vector3& scale);
    void SetDragSpeed(int speed) { dragSpeed = static_cast<float>(speed); }
    void OnDrag(EventSystems::PointerEventData& eventData) override;

private:
    struct Taken {
        WeakRef<Renderer> renderer;
        WeakRef<Texture> texture;
    };
    int displayLayer = 0;
    float dragSpeed = 10; // degrees that 50 pixels turn it
    Vector3 displayRotation, displayScale = Vector3::one;
    bool autoFixed = false;
    float standScale = 0.1503516f, scalePow = 2.5f;

    float dragRotation = 0, orthographicSize = 0;
    int finger = 0; // that turned it last, and when
    float turnedAt = 0;
    WeakRef<SceneObject> shown;
    std::vector<Taken> taken;
    Ref<RenderTexture> texture;
    Vector2 size; // of the texture, once there is one

    Quaternion GetRotation() const;
    void FitRoot() const;
    void FitCamera() const;
    void TakeTexture();
    void GiveTexture();
    void Switch(bool isOn) const;
    void Take(const SceneObject& object);
    void GiveBack(bool all);
    static void Release(const Taken& one, const Component& display);

    void OnCreate() override;
    void OnEnable() override { TakeTexture(); }
    void OnLateFrame() override;
    void OnDisable() override;
};

} // namespace Kestrom
