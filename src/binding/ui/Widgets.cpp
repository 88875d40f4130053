#include "binding/Table.h"
#include "ui/widgets/CircleImage.h"
#include "ui/widgets/FontTextureReBuild.h"

namespace Client {

using Kestrom::CircleImage;
using Kestrom::CircleRawImage;

static void Bind(ClassTable<CircleImage>& type) {
    type.Variable("SegmentCount", &CircleImage::GetSegmentCount, &CircleImage::SetSegmentCount);
}
EXPOSE(ClassTable, CircleImage)

static void Bind(ClassTable<CircleRawImage>& type) {
    type.Variable("SegmentCount", &CircleRawImage::GetSegmentCount, &CircleRawImage::SetSegmentCount);
}
EXPOSE(ClassTable, CircleRawImage)

static Ref<FontTextureReBuild> TheOne() { return &FontTextureReBuild::Instance(); }

static void Bind(ClassTable<FontTextureReBuild>& type) {
    type.Function("OnGameStop", &FontTextureReBuild::OnGameStop).Function("Update", &FontTextureReBuild::Update).Constructor(&TheOne);
}
EXPOSE(ClassTable, FontTextureReBuild)

static void Bind(ClassTable<Kestrom::Singleton<FontTextureReBuild>>& type) {
    type.Constructor(&TheOne).Static("Instance", &FontTextureReBuild::Instance);
}
EXPOSE(ClassTable, Kestrom::Singleton<FontTextureReBuild>)

} // namespace Client
