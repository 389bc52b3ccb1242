/*
 * Checks the HTTP layer of the game against a real server on this machine, and at the end the
 * backend clients built on it. A test lays out the replies, sends a request and runs frames until
 * its handle has told its events. It then compares these with the requests that the server noted.
 * Simulated time runs ahead of real time, which keeps the waits between attempts short.
 */
#include "framework/services/http/HttpRequests.h"

#include "framework/services/backend/TessikModule.h"
#include "framework/services/backend/VessoryModule.h"
#include "tests/framework/services/ServicesApplication.h"

namespace Ostrels {
namespace {

using Common::JsonNode;
using Json = JsonNode;

Json Parse(std::string_view text) {
    Json node;
    // A failure is noted but does not stop the test, because the assertions that do can be used
    // only in functions without a result.
    EXPECT_TRUE(Json::TryParse(text, node)) << text;
    return node;
}

/// The HTTP layer alone, against a server that gives the answers which the test lays out.
class HttpRequestsTest : public testing::Test {
protected:
    HttpRequestsTest() {
        for (const char* method : {"GET", "POST", "PUT", "DELETE"}) {
            _routes.Add({{method, "/answer", [this](const Online::Request& request) { return Next(request); }}});
        }
        // Port 0 lets the system choose a free one, so the address can be put together only after
        // the start.
        _server.Start("127.0.0.1", 0);
        Url = "http://127.0.0.1:" + std::to_string(_server.Port()) + "/answer";
    }

    Online::Reply Next(const Online::Request& request) {
        Requests.push_back(request);
        Times.push_back(std::chrono::steady_clock::now());
        // The nth request gets the nth reply, and the last reply repeats: with two replies the
        // third request gets index min(3, 2) - 1 = 1. Replies must therefore not be empty.
        const size_t index = std::min(Requests.size(), Replies.size()) - 1;
        return Replies[index];
    }

    template <class Condition>
    bool RunUntil(Condition&& condition) {
        return WaitUntil(condition, [this] {
            // A frame counts as 0.02 seconds but sleeps for about one millisecond, so long waits
            // in simulated time pass quickly.
            Application.World.RunFrame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
    }
    /// Runs until the events of the handle have come; tells in which order.
    template <class T>
    std::string EventsOf(RequestHandle<T>& handle) {
        std::string events;
        handle.OnComplete.Add([&](auto&) { events += "complete "; });
        handle.OnError.Add([&](const ResponseHandle&) { events += "error "; });
        // The loop ends with the frame that brings the first event. A result of "complete error "
        // thus also proves that both came in the same frame, in this order.
        EXPECT_TRUE(RunUntil([&] { return !events.empty(); }));
        return events;
    }

    TestApplication<HttpRequests> Application;
    HttpRequests& Http = *Core::HttpRequests();
    std::string Url;
    std::vector<Online::Reply> Replies{{200, "{}"}};
    std::vector<Online::Request> Requests;
    std::vector<std::chrono::steady_clock::time_point> Times;

private:
    Online::Routes _routes;
    Online::FaultSwitches _faults;
    // Declared last and so destroyed first, before the routes that it was given and the lists that
    // its answers use.
    Online::HttpServer _server{_routes, _faults, {}};
};

TEST_F(HttpRequestsTest, TriesAgainUnlessTheAnswerIsFinal) {
    struct Case {
        std::vector<int> Statuses;
        int Retries;
        size_t Requests;
        int Status;
        const char* Events;
    };
    // For GetAsync the number in the second column is a count of attempts, where 0 stands for the
    // usual three and 1 allows no repetition. 404 and 401 are final at once, while 409 and the 5xx
    // codes here are tried again. Any status from the 200s is a success, even 299.
    const Case cases[] = {
        {{200}, 0, 1, 200, "complete "},
        {{299}, 0, 1, 299, "complete "},
        {{404}, 0, 1, 404, "complete error "},
        {{401}, 0, 1, 401, "complete error "},
        {{500, 500, 502}, 0, 3, 502, "complete error "},
        {{409, 201}, 0, 2, 201, "complete "},
        {{500, 200}, 1, 1, 500, "complete error "},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Statuses[0]);
        Requests.clear();
        Replies.clear();
        for (const int status : test.Statuses) Replies.push_back({status, "{}"});
        const auto handle = Http.GetAsync(Url, {}, false, test.Retries);
        EXPECT_EQ(EventsOf(*handle), test.Events);
        EXPECT_EQ(handle->StatusCode(), test.Status);
        EXPECT_EQ(Requests.size(), test.Requests);
    }
    Requests.clear();
    // Send takes the number literally: no attempt, no request. The handle still ends like a
    // timeout, and not before the call has returned, so listeners can be added in time.
    const auto untried = Http.Send("GET", Url, {}, {}, false, 0);
    EXPECT_FALSE(untried->Task.IsDone());
    EXPECT_EQ(EventsOf(*untried), "complete error ");
    EXPECT_EQ(untried->StatusCode(), 408);
    EXPECT_TRUE(Requests.empty());
}

TEST_F(HttpRequestsTest, SendsHeadersAndBodyAndNamesARequestOnce) {
    Replies = {{500, ""}, {200, "[]"}};
    // A nested object becomes the authorization header, whatever its name: scheme, space, value.
    // Numbers turn into text and empty values are sent. A line break inside a value must not begin
    // a header of its own.
    const Json headers = Parse(R"({"any": {"Basic": "abc"}, "x-one": 1, "x-empty": "", "x-two": "a\r\nx-evil: b"})");
    const auto handle = Http.PostAsync(Url, Parse(R"({"text": "ü", "n": 1.50})"), headers, false, 0);
    EventsOf(*handle);
    EXPECT_TRUE(handle->JsonMessage().IsArray());
    ASSERT_EQ(Requests.size(), 2u);
    // The second attempt is examined, since it has to repeat the headers and the body in full.
    const Online::Request& request = Requests[1];
    // Numbers keep their spelling, so 1.50 does not become 1.5.
    EXPECT_EQ(request.Body, R"({"text":"ü","n":1.50})");
    EXPECT_EQ(request.Header("authorization"), "Basic abc");
    EXPECT_EQ(request.Header("x-one"), "1");
    EXPECT_TRUE(request.Headers.contains("x-empty"));
    EXPECT_FALSE(request.Headers.contains("x-evil"));
    EXPECT_EQ(request.Header("content-type"), "application/json; charset=utf-8");
    EXPECT_FALSE(request.Header("idempotency-key").empty());
    // Both attempts carry the same key, by which a server can recognise a repetition.
    EXPECT_EQ(request.Header("idempotency-key"), Requests[0].Header("idempotency-key"));
}

TEST_F(HttpRequestsTest, ADeedThatMayBeDoneIsTheSameWhenItIsAskedForAgain) {
    const auto ask = [&] { EventsOf(*Http.PostAsync(Url, Parse(R"({"buy": 1})"), {}, false, 1)); };
    for (const bool isDeed : {true, false}) {
        SCOPED_TRACE(isDeed);
        Requests.clear();
        // After a 502 it is open whether the server has done what was asked. A deed therefore
        // repeats its key in the second call. That one succeeds, so the third call is a new deed
        // with a new key. Plain calls get a fresh key every time.
        Replies = {{502, ""}, {200, R"({"n": 1})"}, {200, R"({"n": 1})"}};
        for (int call = 0; call < 3; ++call) isDeed ? Http.AsDeed(ask) : ask();
        ASSERT_EQ(Requests.size(), 3u);
        const auto keyOf = [&](size_t call) { return Requests[call].Header("idempotency-key"); };
        EXPECT_EQ(keyOf(1) == keyOf(0), isDeed);
        EXPECT_NE(keyOf(2), keyOf(1));
    }
}

TEST_F(HttpRequestsTest, SpacesStartsAndPausesEvents) {
    Http.PauseRequestEventsProcessing = true;
    int completed = 0;
    const auto begin = std::chrono::steady_clock::now();
    std::vector<RequestHandlePtr<ResponseHandle>> handles;
    for (int i = 0; i < 3; ++i) {
        handles.push_back(Http.GetAsync(Url, {}, false, 0));
        handles.back()->OnComplete.Add([&](auto&) { ++completed; });
    }
    // Pausing holds back the events but not the transfer, so the tasks are done while no listener
    // has heard of it.
    ASSERT_TRUE(RunUntil([&] { return handles[2]->Task.IsDone(); }));
    // Any of them may arrive late, but none early.
    EXPECT_GE(Times[1] - begin, std::chrono::milliseconds(50));
    // Starts lie 50 milliseconds apart, so the third comes at least 100 after the first call.
    EXPECT_GE(Times[2] - begin, std::chrono::milliseconds(100));
    Application.World.RunFrames(3);
    EXPECT_EQ(completed, 0);
    Http.PauseRequestEventsProcessing = false;
    Application.World.RunFrames(3);
    EXPECT_EQ(completed, 3);
}

TEST_F(HttpRequestsTest, NobodyWaitsForTelemetry) {
    std::vector<RequestHandlePtr<ResponseHandle>> logs;
    Http.InBackground([&] {
        for (int i = 0; i < 50; ++i) logs.push_back(Http.PostAsync(Url, Parse("{}"), {}, false, 0));
    });
    // Requests made inside InBackground do not count as work that somebody waits for.
    EXPECT_FALSE(Http.IsBusy());
    const auto asked = Http.GetAsync(Url, {}, false, 0);
    EXPECT_TRUE(Http.IsBusy());
    EventsOf(*asked);
    EXPECT_TRUE(RunUntil([&] { return Requests.size() == 51; }));
    // The GET was sent after 50 logs but may have at most two of them before it, so it has to
    // overtake the queue.
    const auto first = std::ranges::find(Requests, "GET", &Online::Request::Method);
    EXPECT_LE(first - Requests.begin(), 2) << "it waited for the logs before it";
}

TEST_F(HttpRequestsTest, FollowsRedirectionsAsTheyAreMeant) {
    struct Case {
        const char* Method;
        int Status;
        const char* Second;
        const char* Body;
    };
    // A 303 turns any method into a GET without a body, 307 and 308 keep both. With 301 and 302 it
    // depends on the method: a POST becomes a GET, while PUT and DELETE stay as they are.
    for (const Case& test :
         {Case{"POST", 302, "GET", ""}, Case{"POST", 303, "GET", ""}, Case{"POST", 307, "POST", R"({"a":1})"},
          Case{"PUT", 302, "PUT", R"({"a":1})"}, Case{"PUT", 303, "GET", ""}, Case{"PUT", 308, "PUT", R"({"a":1})"},
          Case{"DELETE", 301, "DELETE", R"({"a":1})"}}) {
        SCOPED_TRACE(std::string(test.Method) + " " + std::to_string(test.Status));
        Requests.clear();
        Replies = {{test.Status, ""}, {200, R"({"n": 2})"}};
        Replies[0].Location = "/answer";
        // One attempt is enough for both requests, because following a redirection does not use up
        // another.
        const auto handle = Http.Send(test.Method, Url, Parse(R"({"a": 1})"), {}, false, 1);
        EventsOf(*handle);
        EXPECT_EQ(handle->JsonMessage().GetInt("n"), 2);
        ASSERT_EQ(Requests.size(), 2u);
        EXPECT_EQ(Requests[0].Body, R"({"a":1})");
        EXPECT_EQ(Requests[1].Method, test.Second);
        EXPECT_EQ(Requests[1].Body, test.Body);
    }
}

TEST_F(HttpRequestsTest, LeavesACircleOfRedirections) {
    Replies = {{302, ""}};
    Replies[0].Location = "/answer";
    const auto handle = Http.GetAsync(Url, {}, false, 1);
    EventsOf(*handle);
    EXPECT_TRUE(handle->HasError());
    // The single reply repeats without end, so the limit is what stops it: the first request and
    // ten redirections.
    EXPECT_EQ(Requests.size(), 11u);
}

TEST_F(HttpRequestsTest, AnAnswerWithoutEndIsRefused) {
    // One byte more than is accepted.
    Replies = {{200, std::string(HttpClient::LargestBody + 1, ' ')}};
    // Without the limit in time of the game's requests, which a busy machine may reach before the end of so much.
    HttpClient client;
    std::optional<HttpAnswer> answer;
    const auto call = std::make_shared<HttpCall>(HttpCall{"GET", Url, {}, {}});
    client.Send(call, std::chrono::milliseconds(LongestWait).count(),
                [&](HttpAnswer received) { answer = std::move(received); });
    ASSERT_TRUE(WaitUntil([&] {
        // No frames run for this client, so the loop has to deliver the answer itself. The
        // callback fills it in during this call.
        client.Deliver();
        return answer.has_value();
    }));
    EXPECT_EQ(answer->Error, "The answer is too large");
}

TEST_F(HttpRequestsTest, WithoutANetworkItWaitsLongerAndGivesUp) {
    const float start = Core::Time()->SimulationTime();
    // Too long for a name, so that no name server is asked.
    const std::string nowhere = "http://" + std::string(70, 'x');
    const auto handle = Http.GetAsync(nowhere + "/?token=secret", {}, false, 1);
    EventsOf(*handle);
    EXPECT_EQ(handle->StatusCode(), 408);
    // A missing network is retried on its own count: four reports although one attempt was
    // allowed. The value in the query is masked before the address reaches the log.
    EXPECT_EQ(Application.Log.Count("No internet connection Endpoint " + nowhere + "/?token=***"), 4u);
    EXPECT_EQ(Application.Log.Count("secret"), 0u);
    // At 0.02 a frame these are at least 1100 frames, about a second or more of real time.
    EXPECT_GE(Core::Time()->SimulationTime() - start, 22);
}

TEST_F(HttpRequestsTest, OneBadListenerHarmsNobody) {
    Replies = {{404, R"({"message": "gone"})"}};
    int reported = 0;
    Http.ProcessErrorMessage = [](const Json& json) { return json.GetText("message"); };
    Http.OnError.Add([&](const ResponseHandle& response) {
        ++reported;
        EXPECT_EQ(response.GetErrorMessage(), "Error on call " + Url + " Code: NotFound Message: gone");
        // Neither this exception nor the one from OnComplete may keep the handle's own error
        // listener from being told.
        throw std::runtime_error("global");
    });
    const auto handle = Http.GetAsync<bool>(Url, {}, false, 0);
    bool wasTold = false;
    handle->OnComplete.Add([](auto&) { throw std::runtime_error("complete"); });
    handle->OnError.Add([&](const ResponseHandle&) { wasTold = true; });
    ASSERT_TRUE(RunUntil([&] { return wasTold; }));
    // Further frames would reveal a report that is repeated because its listener threw.
    Application.World.RunFrames(3);
    EXPECT_EQ(reported, 1);
    EXPECT_EQ(Application.Log.Count("Error invoking OnComplete event of RequestHandle"), 1u);
}

TEST_F(HttpRequestsTest, AnswersMadeHereComeLikeOthersButAreNoFailuresOfTheNetwork) {
    // The listener for all requests must stay silent, since these answers did not come from a
    // server.
    Http.OnError.Add([](const ResponseHandle&) { FAIL(); });
    const auto failed = Http.GetErrorRequestHandle<int>(5, "no");
    // State and result are there at once, but the events wait for a frame, so listeners added
    // after the call still hear them.
    EXPECT_TRUE(failed->HasError());
    EXPECT_EQ(EventsOf(*failed), "complete error ");
    EXPECT_EQ(failed->Result, 5);
    const auto mocked = Http.MockRequestHandle<std::string>(
        200, Parse(R"({"a": "b"})"), [](const ResponseHandle& r) { return r.JsonMessage().GetText("a"); });
    // The given function has read the result out of the JSON before the handle is returned.
    EXPECT_EQ(mocked->Result, "b");
    EXPECT_EQ(EventsOf(*mocked), "complete ");
    EXPECT_EQ(Application.Log.Count("Error on call"), 0u);
}

TEST_F(HttpRequestsTest, WhoeverWaitsForADisposedModuleGetsTheEmptyAnswer) {
    std::vector<RequestHandlePtr<ResponseHandle>> handles;
    for (int i = 0; i < 3; ++i) handles.push_back(Http.GetAsync(Url, {}, false, 0));
    // Removing the module has to finish the open tasks within this call, or whoever waits for them
    // would wait forever. Status 0 marks that no answer came.
    Core::Modules()->RemoveModule(Http);
    for (const auto& handle : handles) {
        ASSERT_TRUE(handle->Task.IsDone());
        EXPECT_EQ(handle->Task.Result().StatusCode(), 0);
    }
    // Answers that are still on their way must find nothing to break.
    Application.World.RunFrames(5);
}

TEST_F(ServicesTest, BackendClientsTellTheirErrors) {
    Start();
    auto& backend = *TessikModule::Instance();
    // Asked before the modules are ready: the caller gets a handle with an error instead of null
    // or an exception.
    const auto early = backend.GetAsync<int>("/user", true, 0);
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    EXPECT_EQ(early->Message(), "TessikModule not initialized");
    EXPECT_EQ(early->StatusCode(), 400);

    std::vector<std::string> tokens;
    backend.OnAccessTokenChanged.Add([&](const std::string& token) { tokens.push_back(token); });
    EXPECT_EQ(backend.GetHeaders().ToText(), R"({"Authorization":"Bearer ",)"
                                             R"("Content-Type":"application/json; charset=utf-8",)"
                                             R"("x-gamedata":")" +
                                                 Server.GameDataVersion() + R"(","x-game-version":""})");
    backend.SetAccessToken("t");
    backend.SetAccessToken("t");
    // Setting the same token again is told again; listeners have to cope with repetitions.
    EXPECT_EQ(tokens, (std::vector<std::string>{"t", "t"}));

    const auto handle = backend.GetAsync<int>("/nothing-here", true, 0);
    std::string codeDuringError = "unset";
    // The message from the server is filled in after the error listeners have run, so they cannot
    // read it yet. The initial text would show that the listener was not called at all.
    handle->OnError.Add([&](const ResponseHandle&) { codeDuringError = handle->ErrorMessage(); });
    ASSERT_TRUE(RunUntil([&] { return !handle->ErrorMessage().empty(); }));
    EXPECT_EQ(codeDuringError, "");
    EXPECT_EQ(handle->ErrorMessage(), "There is nothing at /api/nothing-here");

    Json body(Json::Kind::Object);
    const auto unnamed = VessoryModule::Instance()->PostAsync<int>("", body, false, 0);
    EXPECT_EQ(unnamed->Message(), "Method cannot be null or empty");
    EXPECT_EQ(VessoryModule::Instance()->HeartbeatIntervalInMinutes(), 1);
}

}  // namespace
}  // namespace Ostrels
