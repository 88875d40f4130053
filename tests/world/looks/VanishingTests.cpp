/*
 * Checks two ways in which a figure vanishes: ghosts that stay behind it for a while, and a fade
 * that reports its end. The ghosts hang below an object of their own, where the tests count the
 * active ones while real time passes. The fades run on frames, and their callbacks write to a log
 * whose order is compared.
 */
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/platform/Time.h"
#include "support/pictures/Figures.h"
#include "support/pictures/PictureTest.h"
#include "world/looks/ActorFadeout.h"
#include "world/looks/CharacterGhost.h"

namespace Client {

// A run of ghosts counts real time, of which frames take almost none here.
struct GhostTest : PictureTest {
    const Ref<SceneObject> figure = SceneObject::Make("figure"), below = SceneObject::Make("below");
    CharacterGhost& ghosts = *CharacterGhost::Bind(*figure);

    GhostTest() {
        figure->AddComponent<SkinnedMeshRenderer>()->SetSharedMesh(Figures::MakeTube().Get());
        ghosts.root = below->transform;
    }
    // Waits until as many are seen, or for a second.
    bool Shows(int count) const {
        // Looks before it runs a frame, so a number that holds already gives true at once. That is
        // why a wait for 0 follows a wait for the ghosts to appear.
        for (const double end = Time::Real() + 1; Time::Real() < end; Frame::Run()) {
            const auto isShown = [](const Ref<SceneObject>& ghost) { return ghost->IsActiveSelf(); };
            if (std::ranges::count_if(below->Children(), isShown) == count) return true;
        }
        return false;
    }
};

TEST_F(GhostTest, AppearOneByOneAndGoTogether) {
    ghosts.ShowGhost(0, 1, 0, 0.2f);
    EXPECT_TRUE(Shows(1)) << "also a single one";
    EXPECT_TRUE(Shows(0));
    ghosts.ShowGhost(0, 3, 0, 0.05f);
    figure->transform->SetPosition({1, 2, 3});
    figure->layer = 19;
    EXPECT_TRUE(Shows(3));
    EXPECT_EQ(below->transform->GetChild(0)->GetPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(below->Children()[0]->layer, 19);
    EXPECT_TRUE(Shows(0));
    // One ghost of the first run and three of the second make three objects, not four: the first
    // one was used again.
    EXPECT_EQ(below->Children().size(), 3u) << "kept for the next time";
    ghosts.ShowGhost(3, 1, 0, 1);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    // With 10 s to last, these ghosts outlive the one second that Shows waits, so it must be the
    // inactive figure that ends them.
    ghosts.ShowGhost(1, 5, 0, 10);
    EXPECT_TRUE(Shows(1));
    figure->SetActive(false);
    EXPECT_TRUE(Shows(0)) << "nor does one stay behind";
    figure->SetActive(true);
    ghosts.ShowGhost(1, 2, 0, 0.05f);
    EXPECT_TRUE(Shows(1));
    DestroyNow(figure->GetComponent<SkinnedMeshRenderer>());
    EXPECT_TRUE(Shows(0)) << "nor when he changes his clothes";
    DestroyNow(figure.Get());
    Frame::Run();
    EXPECT_TRUE(below->Children().empty());
}

struct FadeoutTest : PictureTest {};

TEST_F(FadeoutTest, CallsBackOnce) {
    static std::string log;
    static ActorFadeout* fade;
    fade = SceneObject::Make("figure")->AddComponent<ActorFadeout>();
    const Sys::Action<> out = [] { log += "out "; }, in = [] { log += "in "; };
    fade->Fadeout(0, out);
    Frame::Run();
    EXPECT_EQ(std::exchange(log, {}), "out ") << "at once";
    // The fade out that follows cuts this one short and has its callback called at once, before
    // another frame has run.
    fade->Fadein(1, in);
    fade->Fadeout(0.1f, [] {
        log += "out ";
        fade->Fadein(0.04f, [] { log += "in again "; });
    });
    EXPECT_EQ(log, "in ") << "cut short";
    // The 0.1 s and 0.04 s take about seven frames of 0.02 s. The others would reveal a callback
    // that comes twice.
    for (int i = 0; i < 20; ++i) Frame::Run();
    EXPECT_EQ(log, "in out in again ");
}

} // namespace Client
