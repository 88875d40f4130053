#include "support/pictures/UiTest.h"
#include "ui/widgets/RadarChart.h"
#include "ui/widgets/UIBlock.h"

using namespace Kestrom;

namespace {

struct WidgetTest : UiTest {};

TEST_F(WidgetTest, ARadarChartShowsItsValues) {
    UseScreen(200, 100);
    Canvas& canvas = MakeCanvas();
    auto& polygon = Make<RadarChartPolygon>(canvas, {5, 5, 90, 90});
    polygon.SetColor({0.2f, 0.5f, 0.9f, 1});
    for (int i = 0; i < 5; ++i) polygon.SetVolume(i, 0.3f + 0.2f * static_cast<float>(i));
    EXPECT_EQ(polygon.GetVolume(4), 1) << "no more than the frame holds";
    Make<RadarChartLine>(canvas, {5, 5, 90, 90});
    auto& triangle = Make<RadarChartLine>(canvas, {105, 5, 90, 90});
    triangle.verticesCount = 3;
    triangle.majorGridInterval = 0.0000001f;
    Frame::Run();
    ExpectPicture("RadarChart");

    triangle.verticesCount = 2;
    polygon.verticesCount = 0;
    triangle.MarkVertices(), polygon.MarkVertices();
    Frame::Run();
    EXPECT_EQ(ScreenPixel(150, 50), Color32());
}

TEST_F(WidgetTest, PolygonsBlockOnlyWhatLiesInThem) {
    Canvas& canvas = MakeCanvas();
    auto& block = Make<UIBlockPolygon>(canvas, {10, 10, 40, 40});
    EXPECT_FALSE(block.Raycast({30, 30}, nullptr));
    block.sceneObject->AddComponent<PolygonCollider2D>()->points = {{-20, -20}, {0, 20}, {20, -20}};
    Frame::Run();
    EXPECT_TRUE(block.Raycast({30, 30}, nullptr));
    EXPECT_FALSE(block.Raycast({12, 48}, nullptr));
    EXPECT_EQ(ScreenPixel(30, 30), Color32()) << "nothing is seen of it";
}

} // namespace
