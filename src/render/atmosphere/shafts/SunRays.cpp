/*
 * Writes the camera, cloud and sun values that sky effects share into a material. SetValues calls
 * SetView first and takes the sun's place from FindSun, so all the positions it sends agree with
 * each other. SetView is static and can serve a caller that has no sun.
 */
#include "render/atmosphere/shafts/SunRays.h"

namespace SRPWeatherSystem {

void SunRays::SetView(Material& material, const Camera& camera) {
    static const PropertyName inverseView("_InvVP");
    // The inverse of projection times view leads from clip space back to the world.
    material.SetMatrix(inverseView, (camera.GetProjectionMatrix() * camera.GetWorldToCameraMatrix()).Inverse());
}

void SunRays::SetValues(Material& material, const Camera& camera, const Light& sun, float intensity) const {
    static const PropertyName screen("_WeatherScreenParams"), cameraParams("_CloudCameraParams"), scattered("_SunScattered"),
        intensityName("_SunIntensity"), sphere("_CloudSphereCenter"), position("_SunPosition"), params("_SunParams"),
        worldPosition("_SunWorldPos"), mist("_RayNoiseFlow");
    SetView(material, camera);
    // Only the width and height are used, so the format doesn't matter here.
    const RenderTextureDescriptor size = DescribeReduced(DownSample::Down_0, RenderTextureFormat::Default);
    // The sun's place is measured from the world's origin, not from the camera: a light that
    // shines straight down at a distance of 10000 stands at (0, 10000, 0).
    const Vector3 ahead = camera.transform->GetForward(), place = FindSun(sun), onScreen = camera.WorldToViewportPoint(place);
    material.SetVector(screen, {static_cast<float>(size.width), static_cast<float>(size.height), 0, 0});
    material.SetVector(cameraParams, {ahead.x, ahead.y, ahead.z, cloudHeight});
    material.SetFloat(scattered, sunScattered);
    material.SetFloat(intensityName, intensity);
    material.SetVector(sphere, cloudSphereCenter);
    material.SetVector(position, {onScreen.x, onScreen.y, onScreen.z, 0});
    material.SetVector(params, {sunDirDistance, sunRange, 0, 0});
    material.SetVector(worldPosition, {place.x, place.y, place.z, 0});
    material.SetVector(mist, fogFlowSpeed);
}

} // namespace SRPWeatherSystem
