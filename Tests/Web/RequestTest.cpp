// Web requests of scripts, against an independent server.
#include "Classes/Ulmar/WWWConnection.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Bindings/Web/BindWeb.h"
#include "Runtime/Web/RegisterWeb.h"
#include "ScriptApi/Web/WWW.h"
#include "Tests/Support/RunUntil.h"
#include "Tests/Support/ScriptWorld.h"
#include "Tests/Support/WebContainerWriter.h"
#include "Tests/Support/WebServer.h"
#include <gmock/gmock.h>
#include <sys/resource.h>

using namespace UlmarEngine;
using testing::HasSubstr;
using testing::StartsWith;

namespace {
// The text stays null until the awaited request has ended and the coroutine has gone on, so tests
// use it to see whether that happened.
struct Reader : ScriptBehaviour {
    static void Describe(Description<Reader>& type) { type.Class<ScriptBehaviour>("Test.Reader"); }
    Coroutine Read(Ref<WWW> request) {
        co_yield request;
        text = request->text();
    }
    String text;
};

// Counts the bytes handed over before passing them on. The count is static because the delegates
// are made by the hook in gWWWClasses, out of a test's reach.
struct Meter : UlmarWWWConnectionDelegate {
    using UlmarWWWConnectionDelegate::UlmarWWWConnectionDelegate;
    void DidReceiveData(std::span<const uint8_t> data) override {
        received += data.size();
        UlmarWWWConnectionDelegate::DidReceiveData(data);
    }
    static inline size_t received = 0;
};

// Makes each piece of data costly to handle, so that many downloads together would noticeably
// delay a frame if all were handled at once.
struct Slow : UlmarWWWConnectionDelegate {
    using UlmarWWWConnectionDelegate::UlmarWWWConnectionDelegate;
    void DidReceiveData(std::span<const uint8_t> data) override {
        ++pieces;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        UlmarWWWConnectionDelegate::DidReceiveData(data);
    }
    static inline int pieces = 0;
};

// Counts the delegates that exist, which tells how many requests still have a connection that
// hasn't been let go.
struct Counted : UlmarWWWConnectionDelegate {
    Counted(const char* url, iPhoneWWW& request) : UlmarWWWConnectionDelegate(url, request) { ++count; }
    ~Counted() override { --count; }
    static inline int count = 0;
};

// Cancels from within the challenge and gives no answer, so the connection has to cope with ending
// inside its own callback.
struct Canceller : UlmarWWWConnectionDelegate {
    using UlmarWWWConnectionDelegate::UlmarWWWConnectionDelegate;
    std::optional<Web::ChallengeAnswer> HandleAuthenticationChallenge(const Web::AuthenticationChallenge&) override {
        connection->Cancel();
        return std::nullopt;
    }
};

struct Request : testing::Test {
    // Blocks until the request has ended, without running frames. Tests that need coroutines or a
    // halting server use Play instead.
    template <class... A> static Ref<WWW> Fetch(const std::string& url, const A&... arguments) {
        Ref<WWW> request = New<WWW>(url, arguments...);
        request->WaitUntilDone();
        return request;
    }
    // Folds both outcomes into one string, so that a table can list contents and errors side by
    // side.
    template <class... A> static std::string Text(const std::string& url, const A&... arguments) {
        const Ref<WWW> request = Fetch(url, arguments...);
        return request->error() == nullptr ? request->text().Utf8() : "error: " + request->error().Utf8();
    }
    bool Play(auto isReached) {
        // The machine steps first, so what arrived in this frame is there when the scripts run.
        return RunUntil([&] { machine.Step(), world.RunFrame(0); }, isReached); // the game's time stands still
    }

    // The server comes first and is therefore destroyed last, after the requests that the world
    // may still have open.
    WebServer server;
    App::SteppedMachine machine;
    ScriptWorld world{{RegisterWeb, BindWeb}};
};
} // namespace

TEST_F(Request, EndsWithTextOrWithOneClearError) {
    server.Publish("a file.txt", "content");
    const std::string file = "file://" + server.folder.path;
    const std::pair<std::string, const char*> cases[] = {
        {server.URL("/a file.txt"), "content"},
        {server.URL("/echo?name=Παπάς"), "GET /echo?name=%CE%A0%CE%B1%CF%80%CE%AC%CF%82\n"},
        {file + "/a%20file.txt", "content"},
        {server.URL("/redirect?/a%2520file.txt"), "content"},
        {server.URL("/door"), "welcome"},
        {server.URL("/latin?text/plain;charset=%22ISO-8859-1%22;x=1"), "Grüße"},
        {server.URL("/secret?kept", "ann:p%40ss@127.0.0.1"), "kept"},
        {server.URL("/nothing"), "error: 404: not found"},
        {server.URL("/secret", "ann:wrong@127.0.0.1"), "error: The server's authentication"},
        {server.URL("/secret"), "error: The server's authentication"},
        {server.URL("/redirect?" + server.URL("/secret", "localhost"), "ann:p%40ss@127.0.0.1"),
         "error: The server's auth"},
        {server.URL("/redirect?" + file + "/a%2520file.txt"), "error: Unsupported protocol"},
        {server.URL("/cut?1000000000000"), "error: Transferred a partial file"},
        {server.URL("/torn"), "error: Transferred a partial file"},
        {"https://127.0.0.1:" + server.securePort + "/echo", "error: The certificate for this server is invalid."},
        {"http://127.0.0.1:1/", "error: Couldn't connect"},
        {file, "error: There is no file '/"},
        {"ftp://127.0.0.1/", "error: unsupported URL"},
        {"", "error: bad URL"},
    };
    // Only the beginning is compared, as the messages go on with details such as the address.
    for (const auto& [url, expected] : cases) EXPECT_THAT(Text(url), StartsWith(expected)) << url;

    const Ref<WWW> refused = Fetch(server.URL("/nothing"));
    // The body of a refused answer is withheld, but its headers can still be read.
    EXPECT_TRUE(refused->bytes().empty());
    EXPECT_TRUE(refused->responseHeaders().ContainsKey("CONTENT-TYPE"));
    // With an unknown charset the text is read as UTF-8, in which the Latin-1 bytes of ü and ß are
    // invalid, so each becomes a replacement character.
    EXPECT_EQ(Text(server.URL("/latin?text/plain;charset=nonsense")), "Gr\uFFFD\uFFFDe");
}

TEST_F(Request, AnApplicationMayTrustItsOwnServer) {
    // The hook decides the delegate of every request made from now on. It is global, so the test
    // has to put the default back at its end.
    gWWWClasses.newDelegate = NewWWWDelegate<UlmarWWWConnectionSelfSignedCertDelegate>;
    const std::string echo = "https://127.0.0.1:" + server.securePort + "/echo";
    EXPECT_THAT(Text(echo), StartsWith("GET /echo"));
    // The server takes this POST once and then redirects. The new address must be fetched with
    // GET, without sending the data a second time.
    EXPECT_THAT(Text(server.URL("/once?" + echo), Bytes{'a', '=', '1'}), StartsWith("GET /echo")) << "posted again";
    gWWWClasses = {};
}

TEST_F(Request, CancellingInsteadOfAnsweringAChallengeIsNoFailure) {
    gWWWClasses.newDelegate = NewWWWDelegate<Canceller>;
    // Cancelling leaves no error, where an unanswered challenge would leave the one about
    // authentication. Fetch must also return, so a cancelled request counts as done.
    EXPECT_EQ(Fetch(server.URL("/secret"))->error(), nullptr);
    gWWWClasses = {};
}

TEST_F(Request, APasswordGoesToWhereItsHostRedirectsButNeverFromHTTPSIntoTheClear) {
    const std::string ann = "ann:p%40ss@127.0.0.1", secure = ":" + server.securePort;
    // /once answers a repeated POST with a conflict, so "paid" shows that the data went out a
    // single time although the redirect needed the password.
    EXPECT_EQ(Text(server.URL("/once?/secret?paid", ann), Bytes{'a', '=', '1'}), "paid") << "the POST was repeated";

    gWWWClasses.newDelegate = NewWWWDelegate<UlmarWWWConnectionSelfSignedCertDelegate>;
    // From HTTP up to HTTPS on the same host the password may go along.
    EXPECT_EQ(Text(server.URL("/redirect?https://127.0.0.1" + secure + "/secret?up", ann)), "up");
    // The way down is an error, as the password would travel unencrypted.
    EXPECT_THAT(Text("https://" + ann + secure + "/redirect?" + server.URL("/secret?down")), StartsWith("error"));
    // /moved makes the client repeat its POST at the new address, so following it down to HTTP
    // would send the data in the clear.
    EXPECT_THAT(Text("https://127.0.0.1" + secure + "/moved?" + server.URL("/"), Bytes{'a', '=', '1'}),
                StartsWith("error: Unsupported protocol"));
    gWWWClasses = {};
}

TEST_F(Request, HeadersGoOutButCanNotSmuggleOthers) {
    WWW::Headers headers;
    // The engine sets this header itself, and its value must win over the script's.
    headers.Set("X-Ulmar-Version", "mine");
    headers.Set("X-Boat", "Ada");
    // Empty data make this a GET, although the constructor with headers also takes a body.
    const std::string echo = Text(server.URL("/echo"), Bytes(), headers);
    EXPECT_THAT(echo, AllOf(StartsWith("GET"), HasSubstr("X-Boat: Ada"), HasSubstr("X-Ulmar-Version: 4.6.7f1"),
                            HasSubstr("User-Agent: Ulmar")));

    // Sent as it is, the value would end its own line and add a header of its own, X-Admin. The
    // request fails instead.
    headers.Set("X-Boat", "Ada\r\nX-Admin: 1");
    EXPECT_THAT(Text(server.URL("/echo"), Bytes(), headers), StartsWith("error: The header 'X-Boat' has a line break"));
    headers.Set("X-Boat", nullptr);
    // A null value is a mistake in the script and throws, whereas the line break becomes the
    // request's error.
    EXPECT_THROW(Fetch(server.URL("/echo"), Bytes(), headers), NullReferenceException);
}

TEST_F(Request, CookiesAreKeptForLaterRequestsButAScriptMaySendItsOwn) {
    // The visit to /door makes the server set a cookie, which later requests send without being
    // told to.
    EXPECT_EQ(Text(server.URL("/door")), "welcome");
    EXPECT_THAT(Text(server.URL("/echo")), HasSubstr("Cookie: stamp=1"));

    WWW::Headers headers;
    // Header names don't depend on case: the script's lower-case name replaces the stored cookie
    // rather than adding to it.
    headers.Set("cookie", "mine=1");
    EXPECT_THAT(Text(server.URL("/echo"), Bytes(), headers), AllOf(HasSubstr("mine=1"), Not(HasSubstr("stamp=1"))));
}

TEST_F(Request, HundredsAtOnceDoNotUseUpTheFileDescriptors) {
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // Only the soft limit is lowered. With the hard limit unchanged, the process may raise it
    // again at the end.
    const rlimit few = {256, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    server.Publish("photo", "snow");
    std::vector<Ref<WWW>> requests;
    // 600 requests against 256 descriptors, half of them to the server and half to a local file,
    // so neither kind may open everything at once.
    for (int i = 0; i < 300; ++i)
        for (const std::string& url : {server.URL("/echo"), "file://" + server.folder / "photo"})
            requests.push_back(New<WWW>(url));
    EXPECT_TRUE(
        Play([&] { return std::ranges::all_of(requests, [](const Ref<WWW>& each) { return each->isDone(); }); }));
    for (const Ref<WWW>& request : requests) ASSERT_EQ(request->error(), nullptr);
    setrlimit(RLIMIT_NOFILE, &before);
}

TEST_F(Request, ManyDownloadsDoNotHoldUpAFrame) {
    gWWWClasses.newDelegate = NewWWWDelegate<Slow>;
    server.Publish("news", "good news");
    std::vector<Ref<WWW>> requests;
    // Twenty small files that are ready at once would each bring a piece in the same frame if
    // nothing held them back.
    for (int i = 0; i < 20; ++i) requests.push_back(New<WWW>("file://" + server.folder / "news"));
    for (const std::string& url : {server.URL("/zeros?1"), server.Publish("film", std::string(1 << 20, 'x'))})
        requests.push_back(New<WWW>(url));
    for (; !std::ranges::all_of(requests, &WWW::isDone); machine.Step()) {
        // Read anew in each round, so that pieces handled during machine.Step don't count towards
        // this call.
        const int before = Slow::pieces;
        Web::PollConnections();
        // At 2 ms a piece, two pieces keep one call near 4 ms, however many requests are waiting.
        ASSERT_LE(Slow::pieces, before + 2);
    }
    // The film was asked for last, so it is at the back. Handling it in small portions must not
    // lose any of its 1 MiB.
    EXPECT_EQ(requests.back()->bytes().size(), 1u << 20);
    gWWWClasses = {};
}

TEST_F(Request, TheServersOwnParserReadsFormsBack) {
    const Ref<WWWForm> form = New<WWWForm>();
    form->AddField("a b&c", "ä=+%");
    form->AddField("", "");
    // A space becomes a plus, and the & within the name becomes %26 so that it doesn't end the
    // field. The ä is two bytes in UTF-8, c3 and a4. The empty field still leaves its "&=".
    EXPECT_EQ(Encoding::ASCII.GetString(form->data()), "a+b%26c=%c3%a4%3d%2b%25&=");
    // By way of /moved the form must arrive whole a second time, so its data have to be kept until
    // the redirect has been followed.
    for (const char* path : {"/", "/moved?/"}) EXPECT_EQ(Text(server.URL(path), form), "a b&c: ä=+%\n: \n") << path;

    // Binary data switch the form to multipart. Given neither a file name nor a type, it
    // recognizes the picture by its first bytes and names it after the field.
    form->AddBinaryData("picture", {137, 80, 78, 71, 13, 10, 26, 10, 0});
    // The quote and the line break in the name would end the part's header early if they weren't
    // escaped. The server must read back exactly this name.
    form->AddBinaryData("Grü\"ße\r\n", {13, 10, 255}, "x.bin");
    // A type goes into the part's header too, so a line break in it is refused at once.
    EXPECT_THROW(form->AddBinaryData("x", {}, nullptr, "a\r\nb: c"), ArgumentException);
    // Each line of the answer has the name, the file name, the type and the bytes in hexadecimal:
    // "ä=+%" is c3a43d2b25, unescaped this time because multipart carries raw bytes.
    EXPECT_EQ(Text(server.URL("/"), form), "a b&c None text/plain c3a43d2b25\n"
                                           " None text/plain \n"
                                           "picture picture.png image/png 89504e470d0a1a0a00\n"
                                           "Grü\"ße\r\n x.bin application/octet-stream 0d0aff\n");
}

TEST(Escaping, GoesBothWays) {
    EXPECT_EQ(WWW::EscapeURL("a b/ü"), "a+b%2f%c3%bc");
    // The encoding decides the bytes that are escaped: ü is the single byte fc in Latin-1 and two
    // bytes in UTF-8.
    EXPECT_EQ(WWW::EscapeURL("ü", Encoding::GetEncoding("latin1")), "%fc");
    EXPECT_EQ(WWW::EscapeURL(nullptr), nullptr);
    const std::pair<const char*, const char*> cases[] = {
        {"a+b%2F%c3%bc", "a b/ü"}, {"ü+%41", "ü A"}, {"%zz%-1", "??"}, {"a%4", "a%4"}, {"%", "%"}};
    // A percent sign with fewer than two characters after it is kept as it stands, while two that
    // aren't hexadecimal digits give a question mark.
    for (const auto& [escaped, plain] : cases) EXPECT_EQ(WWW::UnEscapeURL(escaped), plain);
}

TEST_F(Request, ACoroutineWaitsWhileFramesGoOn) {
    server.Publish("news", "good news");
    const Ref<Reader> reader = world.Add<Reader>(), forsaken = world.Add<Reader>();
    const Ref<WWW> request = New<WWW>(server.URL("/halting/news")), disposed = New<WWW>(server.URL("/halting/news"));
    reader->StartCoroutine(reader->Read(request));
    forsaken->StartCoroutine(forsaken->Read(disposed));
    // Both requests are now stuck halfway, so what follows doesn't depend on how fast the server
    // is.
    ASSERT_TRUE(Play([&] { return request->progress() > 0.4f && disposed->progress() > 0.4f; }));
    // The half that has arrived isn't shown: until the end bytes are empty, and asking for text
    // throws.
    EXPECT_TRUE(request->bytes().empty());
    EXPECT_THROW(request->text(), UlmarException);

    // Disposing takes the request away from the coroutine that waits for it. That coroutine must
    // not go on, or it would read from a disposed request.
    disposed->Dispose();
    EXPECT_THROW(disposed->isDone(), NullReferenceException);
    Fetch(server.URL("/go-on"));
    ASSERT_TRUE(Play([&] { return reader->text != nullptr; }));
    EXPECT_EQ(reader->text, "good news");
    EXPECT_EQ(forsaken->text, nullptr);

    reader->StartCoroutine(reader->Read(New<WWW>(server.URL("/news")))); // still running when the engine ends
}

TEST_F(Request, ADownloadEndsWithTheObjectThatWaitsForItButAPostArrives) {
    gWWWClasses.newDelegate = NewWWWDelegate<Counted>;
    const Bytes score = {'a', '=', '1'};
    server.Publish("news", "good news");
    const Ref<Reader> reader = world.Add<Reader>();
    // The server holds this download back and is never told to go on, so it can end only by being
    // cancelled.
    reader->StartCoroutine(reader->Read(New<WWW>(server.URL("/halting/news"))));
    reader->StartCoroutine(reader->Read(New<WWW>(server.URL("/once?/echo"), score)));
    Object::Destroy(reader->gameObject());
    // Both connections must be let go: the download because nobody wants it any more, the POST
    // because it has been delivered.
    EXPECT_TRUE(Play([] { return Counted::count == 0; }));
    EXPECT_EQ(Text(server.URL("/once?/echo"), score), "error: 409: conflict") << "the first has arrived";
    gWWWClasses = {};
}

TEST_F(Request, WhatIsSentArrivesEvenIfTheScriptDoesNotWait) {
    server.Publish("news", "good news");
    // Nothing keeps this request, yet it must be sent. Otherwise the server would go on halting
    // and the next line would never return.
    New<WWW>(server.URL("/go-on"));
    EXPECT_EQ(Text(server.URL("/halting/news")), "good news") << "the server halts until it gets the first request";
}

TEST_F(Request, WhatNobodyWaitsForDoesNotHoldUpTheNextScreen) {
    gWWWClasses.newDelegate = NewWWWDelegate<Counted>;
    // The requests are dropped at once, so nobody is waiting for their answers.
    for (int i = 0; i < 150; ++i) New<WWW>(server.URL("/echo"));
    Play([] { return true; });
    const Ref<WWW> next = New<WWW>(server.URL("/echo"));
    EXPECT_TRUE(Play([&] { return next->isDone(); }));
    // More than 50 of the dropped requests are still open when the awaited one is done, so it
    // didn't have to queue behind them.
    EXPECT_GT(Counted::count, 50);
    // The dropped ones are still carried out in the end. The one that remains belongs to next,
    // which is still held.
    EXPECT_TRUE(Play([] { return Counted::count == 1; }));
    gWWWClasses = {};
}

TEST_F(Request, APackedAnswerIsUnpackedOverManyFrames) {
    gWWWClasses.newDelegate = NewWWWDelegate<Meter>;
    // 64 MiB of zeros pack into very little, so the whole answer may arrive at once and still be a
    // lot of work to unpack.
    const Ref<WWW> request = New<WWW>(server.URL("/zeros?64"));
    int framesWithData = 0;
    for (; !request->isDone(); machine.Step()) {
        EXPECT_EQ(request->progress(), 0) << "the unpacked length is unknown";
        // Takes the count of the last step and resets it, so each frame is judged by its own data.
        framesWithData += std::exchange(Meter::received, 0) > 0;
    }
    // Unpacked in one go, everything would fall into a single frame and hold it up.
    EXPECT_GT(framesWithData, 3);
    EXPECT_EQ(request->bytes().size(), 64u << 20);
    gWWWClasses = {};
}

TEST_F(Request, AContainerThatDoesNotUnpackHasAnError) {
    // Uncompressed contents keep their full length, so cutting off 100 bytes leaves the container
    // shorter than it claims to be.
    std::string container = WriteWebContainer({{"CAB", std::string(1000, 'x')}}, {.compressed = false});
    container.resize(container.size() - 100);
    const Ref<WWW> request = Fetch(server.Publish("short", container));
    // The transfer itself succeeds. The request must still end, with the unpacking failure as its
    // error, rather than wait for more data.
    EXPECT_TRUE(request->isDone());
    EXPECT_THAT(request->error().Utf8(), HasSubstr("Bad file length. URL: http"));
}
