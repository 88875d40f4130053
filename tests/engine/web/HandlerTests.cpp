/*
 * Sends requests to a server within the test and checks what download handlers make of the
 * answers. A Receiver passes control to a function of the test with each piece of data, which may
 * refuse it, throw or meddle with other requests. Sending only starts a request: the tests then
 * step Web, by Finish or a loop of their own, until the requests are done, and look at results,
 * data and calls.
 */
#include "WebTest.h"
#include "builder/bundles/BundleWriter.h"
#include "builder/bundles/RecordWriter.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Picture.h"
#include "engine/web/DownloadHandlerAssetBundle.h"
#include "engine/web/DownloadHandlerTexture.h"
#include "engine/web/WWW.h"

namespace Engine::Networking {

// Does with each piece what the test says.
class Receiver : public DownloadHandlerScript {
    ENGINE_TYPE(Receiver, DownloadHandlerScript)

public:
    using Action = std::function<bool()>;
    // The pieces themselves are not noted in calls, so its text does not depend on how the data
    // was split.
    std::string data, calls;
    size_t largest = 0;

    explicit Receiver(
        Action action = [] { return true; }, int size = 0)
        : DownloadHandlerScript(size), action(std::move(action)) {}

private:
    Action action;

    void ReceiveContentLength(int64_t length) override { calls += "length " + std::to_string(length) + ","; }
    bool ReceiveData(std::string_view bytes) override {
        // The piece is kept before the action is asked, so data also holds one that is then
        // refused.
        data += bytes;
        largest = std::max(largest, bytes.size());
        // Comes last, since the action may dispose of the request that this receiver serves.
        return action();
    }
    void CompleteContent() override { calls += "complete"; }
};
ENGINE_DESCRIBE(Receiver) {}

namespace {

struct HandlerTest : WebTest {
    const std::string body = std::string(2'000'000, 'x');
    // Body and slow stand before the server because its handler uses them: members are destroyed
    // in reverse order, so the server goes first.
    HeldAnswers slow;
    WebServer server{[this](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/slow") return slow.Give(response, body, "text/plain");
        response.set_content(request.path == "/small" ? "small" : body, "text/plain");
        // The error page has the full body, so a handler that was given it would show it in data.
        if (request.path == "/lost") response.status = 404;
    }};
    // Runs before the members are destroyed, so the server does not have to end with an answer
    // still held back.
    ~HandlerTest() override { slow.LetGo(); }

    Ref<WebRequest> Send(const Ref<DownloadHandler>& handler, const std::string& path = "/") {
        const Ref<WebRequest> request = New<WebRequest>(server.Url(path));
        request->downloadHandler = handler;
        request->SendWebRequest();
        return request;
    }
};

TEST_F(HandlerTest, PiecesArriveInOrderNoLargerThanAsked) {
    const Ref<Receiver> receiver = New<Receiver>([] { return true; }, 1000), other = New<Receiver>();
    Finish({Send(receiver), Send(other, "/lost")});
    EXPECT_EQ(receiver->data, body);
    // Exactly 1000 shows that the size is not only kept to but also made use of.
    EXPECT_EQ(receiver->largest, 1000);
    EXPECT_EQ(receiver->calls, "length 2000000,complete");
    EXPECT_EQ(other->data + other->calls, "") << "error pages are not for it";
}

// Inside of a step handlers may do anything with any request.
TEST_F(HandlerTest, HandlersMaySendAbortAndDispose) {
    Ref<WebRequest> victim, dropped, self, late;
    const Ref<Receiver> meddler = New<Receiver>([&] {
        // Only the first piece meddles: late is set from then on, and the later pieces just pass.
        if (late) return true;
        victim->Abort();
        // Lets go of the test's reference while the request is under way.
        dropped = nullptr;
        late = Send(New<Receiver>(), "/small");
        return true;
    });
    const Ref<Receiver> suicidal = New<Receiver>([&] {
        // After this self is null, and a second call would go through it, so no piece may follow
        // Dispose.
        self->Dispose();
        self = nullptr;
        return true;
    });
    // The text of the exception has to turn up as the error of both the request and the handler.
    const Ref<Receiver> raising = New<Receiver>([]() -> bool { throw std::runtime_error("no room"); });
    const Ref<Receiver> refusing = New<Receiver>([] { return false; }), witness = New<Receiver>();

    const Ref<WebRequest> first = Send(meddler);
    victim = Send(New<Receiver>(), "/slow"); // or it may be through before the first one begins
    dropped = Send(New<Receiver>());
    self = Send(suicidal);
    const Ref<WebRequest> raised = Send(raising), refused = Send(refusing), last = Send(witness);
    // The requests in dropped and self are left out, as a copy in this list would keep them alive.
    // The one in late cannot be listed either: it is sent only when the first request gets data.
    Finish({first, victim, raised, refused, last});
    Finish({late});

    EXPECT_EQ(victim->GetResult(), Result::ConnectionError);
    EXPECT_TRUE(StepUntil([&] { return !self; }, &Web::Step)); // it may be the last one to get its data
    EXPECT_EQ(raised->GetResult(), Result::DataProcessingError);
    EXPECT_EQ(raised->GetError(), "no room");
    EXPECT_EQ(raising->error, "no room");
    EXPECT_EQ(refused->GetResult(), Result::DataProcessingError);
    EXPECT_EQ(meddler->data, body);
    EXPECT_EQ(witness->data, body);
    EXPECT_EQ(Cast<Receiver>(late->downloadHandler)->data, "small");
}

TEST_F(WebTest, AnswersWithoutEndFail) {
    const std::string piece(1 << 20, 'x');
    const WebServer server([&](const httplib::Request&, httplib::Response& response) {
        // A chunked answer does not tell its length, so it can be found too long only by counting
        // what has come. The provider never says that it is done, and so it is asked for one piece
        // of 1 MiB after the other.
        response.set_chunked_content_provider("text/plain",
                                              [&](size_t, httplib::DataSink& sink) { return sink.write(piece.data(), piece.size()); });
    });
    const Ref<WebRequest> text = WebRequest::Get(server.Url()), picture = New<WebRequest>(server.Url());
    picture->downloadHandler = New<DownloadHandlerTexture>();
    picture->SendWebRequest();
    for (const auto& request : {Fetch(text), picture}) {
        Finish({request});
        EXPECT_EQ(request->GetError(), "The answer is too long");
        EXPECT_LT(request->GetDownloadedBytes(), 70u << 20);
        // Nothing of what came before the failure is given out.
        EXPECT_EQ(request->downloadHandler->GetData(), "");
    }
}

TEST_F(WebTest, PicturesAndBundlesAreMadeOfWhatCame) {
    Builder::BundleWriter writer("notes");
    const Ref<TextAsset> note = New<TextAsset>();
    writer.Add({"assets/note.txt", 0, {Builder::RecordWriter::Write(*note, Builder::ObjectNotes{{}, {{note.Get(), "remember"}}})}});
    const std::string bundle = writer.Finish([](const std::string&) { return "notes"; });
    // Two pixels of four bytes each make the 8 bytes.
    const std::string picture = Picture{2, 1, std::vector<std::byte>(8, std::byte{7})}.EncodePng();
    WebServer server([&](const httplib::Request& request, httplib::Response& response) {
        // The content type says nothing of use, so the handlers have to find out from the bytes
        // whether they can make their object.
        response.set_content(request.path == "/picture" ? picture : request.path == "/bundle" ? bundle : "neither", "x/y");
    });

    std::vector<Ref<WebRequest>> requests;
    const auto send = [&](const char* path, const Ref<DownloadHandler>& handler) {
        requests.push_back(New<WebRequest>(server.Url(path)));
        requests.back()->downloadHandler = handler;
        requests.back()->SendWebRequest();
    };
    const Ref<DownloadHandlerTexture> texture = New<DownloadHandlerTexture>(), noTexture = New<DownloadHandlerTexture>();
    const Ref<DownloadHandlerAssetBundle> notes = New<DownloadHandlerAssetBundle>(), noNotes = New<DownloadHandlerAssetBundle>();
    send("/picture", texture);
    send("/bundle", notes);
    send("/neither", noTexture);
    send("/neither", noNotes);
    // IsDone must not be true before a handler has made its object, for texture and bundle are
    // used right after this loop.
    while (!std::ranges::all_of(requests, [](const auto& request) { return request->IsDone(); })) {
        ContentLoader::Step();
        Web::Step();
    }
    ASSERT_TRUE(texture->texture && notes->assetBundle) << requests[0]->GetError() << requests[1]->GetError();
    EXPECT_EQ(texture->texture->width, 2);
    EXPECT_EQ(notes->assetBundle->LoadAsset<TextAsset>("note")->GetText(), "remember");
    // These are the two requests for /neither, counted in the order of sending.
    for (int i : {2, 3}) EXPECT_EQ(requests[i]->GetResult(), Result::DataProcessingError) << requests[i]->GetError();
    EXPECT_FALSE(noTexture->texture || noNotes->assetBundle);
    notes->assetBundle->Unload(true);

    const Ref<WWW> old = New<WWW>(server.Url("/picture")), oldBundle = New<WWW>(server.Url("/bundle"));
    while (old->KeepWaiting() || oldBundle->KeepWaiting()) Web::Step();
    EXPECT_EQ(old->GetBytes(), picture);
    EXPECT_EQ(old->GetTexture()->width, 2);
    // The second call has to return the texture that the first one made.
    EXPECT_EQ(old->GetTexture(), old->GetTexture());
    EXPECT_TRUE(oldBundle->GetAssetBundle()->Contains("note"));
    oldBundle->GetAssetBundle()->Unload(true);
}

} // namespace

} // namespace Engine::Networking
