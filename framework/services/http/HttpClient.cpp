/*
 * Runs HTTP calls on a thread of its own with libcurl's multi interface. Send stores the receiver
 * in _waiting and queues a Transfer; the worker drives it and puts the answer into _finished,
 * until Deliver collects it and calls the receiver on the caller's thread. Nothing arrives unless
 * Deliver is called. _waiting has no lock, so Send, Cancel and Deliver must run on one thread.
 */
#include "framework/services/http/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace Ostrels {

namespace {

constexpr long MostRedirections = 10;

struct FreeEasy {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct FreeList {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

// One call from start to answer. libcurl holds raw pointers to it and into the call's body, so it
// must keep its address on the heap until End has removed its handle.
struct Transfer {
    HttpClient::Id Id;
    std::shared_ptr<const HttpCall> Call;
    int64_t TimeoutInMilliseconds;
    std::string Body;
    size_t Sent = 0;  // of the call's body, where the library asks for it piece by piece
    std::unique_ptr<CURL, FreeEasy> Easy;
    std::unique_ptr<curl_slist, FreeList> Headers;
};

// The limit counts unpacked bytes, as libcurl decodes compressed answers first. Taking fewer bytes
// than offered fails the transfer with CURLE_WRITE_ERROR, which AnswerOf reports as too large.
size_t Receive(char* data, size_t size, size_t count, void* transfer) {
    std::string& body = static_cast<Transfer*>(transfer)->Body;
    if (body.size() + size * count > HttpClient::LargestBody) return 0;  // ends the transfer
    body.append(data, size * count);
    return size * count;
}

// The copy stops at the end of the body: 10 bytes with room for 4 at a time go out as 4, 4 and 2;
// a further call gives 0, the end.
size_t SendBody(char* data, size_t size, size_t count, void* context) {
    auto& transfer = *static_cast<Transfer*>(context);
    const size_t sent = transfer.Call->Body ? transfer.Call->Body->copy(data, size * count, transfer.Sent) : 0;
    transfer.Sent += sent;
    return sent;
}

/// A redirection wants the body once more.
int RestartBody(void* context, curl_off_t offset, int /*from the start*/) {
    static_cast<Transfer*>(context)->Sent = static_cast<size_t>(offset);
    return CURL_SEEKFUNC_OK;
}

/// Tells the library the method itself where it knows it, so that it follows redirections as the answer means them: 307
/// and 308 repeat the call with its body, the others turn a POST into a GET.
void SetMethod(Transfer& transfer, const HttpCall& call) {
    CURL* const easy = transfer.Easy.get();
    const auto bodySize = static_cast<curl_off_t>(call.Body ? call.Body->size() : 0);
    if (call.Method == "PUT") {
        curl_easy_setopt(easy, CURLOPT_UPLOAD, 1L);
        curl_easy_setopt(easy, CURLOPT_INFILESIZE_LARGE, bodySize);
        curl_easy_setopt(easy, CURLOPT_READFUNCTION, SendBody);
        curl_easy_setopt(easy, CURLOPT_READDATA, &transfer);
        curl_easy_setopt(easy, CURLOPT_SEEKFUNCTION, RestartBody);
        curl_easy_setopt(easy, CURLOPT_SEEKDATA, &transfer);
        return;
    }
    if (call.Body || call.Method == "POST") {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, bodySize);
        // libcurl does not copy these bytes; the transfer's Call keeps them alive.
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, call.Body ? call.Body->data() : "");
    }
    // POSTFIELDS makes the request a POST, so a DELETE or GET with a body needs its name set here.
    // That name stays through redirections, and POSTREDIR keeps the body with it on 301, 302 and
    // 303.
    if (call.Method == "POST" || (call.Method == "GET" && !call.Body)) return;
    curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, call.Method.c_str());
    curl_easy_setopt(easy, CURLOPT_POSTREDIR, static_cast<long>(CURL_REDIR_POST_ALL));
}

void AddHeader(Transfer& transfer, std::string line) {
    // A line break inside a value would start a header of its own.
    std::erase_if(line, [](char c) { return c == '\r' || c == '\n'; });
    // The list is released first, since append returns the same head and reset would otherwise
    // free it.
    transfer.Headers.reset(curl_slist_append(transfer.Headers.release(), line.c_str()));
}

void Prepare(Transfer& transfer) {
    const HttpCall& call = *transfer.Call;
    CURL* easy = curl_easy_init();
    if (!easy) throw std::runtime_error("No HTTP transfer can be made");
    transfer.Easy.reset(easy);
    curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
    curl_easy_setopt(easy, CURLOPT_URL, call.Url.c_str());
    // Keeps libcurl from using signals for timeouts, which do not go well with several threads.
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    // 0 would be no limit at all.
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(std::max<int64_t>(transfer.TimeoutInMilliseconds, 1)));
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, MostRedirections);
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
    SetMethod(transfer, call);
    // The library writes an empty header only when a semicolon stands in for the colon.
    for (const auto& [name, value] : call.Headers)
        AddHeader(transfer, value.empty() ? name + ";" : name + ": " + value);
    // Takes out the Expect header that libcurl may add for larger bodies, which would make it wait
    // for the server before sending them.
    AddHeader(transfer, "Expect:");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.Headers.get());
}

HttpFailure KindOf(CURL* easy, CURLcode result) {
    long systemError = 0;
    curl_easy_getinfo(easy, CURLINFO_OS_ERRNO, &systemError);
    if (result == CURLE_OK) return HttpFailure::None;
    if (result == CURLE_OPERATION_TIMEDOUT) return HttpFailure::Timeout;
    if (result == CURLE_COULDNT_RESOLVE_HOST) return HttpFailure::HostNotFound;
    return systemError == EADDRNOTAVAIL ? HttpFailure::AddressInvalid : HttpFailure::Other;
}

// Below 2 characters Json stays null. An unreadable document sets BodyError, and a null result, as
// from the body "null", becomes an empty object, so a null Json means that no document was read.
void ReadDocument(HttpAnswer& answer) {
    if (answer.Body.size() < 2) return;
    Common::JsonError error;
    if (!Common::JsonNode::TryParse(answer.Body, answer.Json, &error)) answer.BodyError = error.ToString();
    if (answer.Json.IsNull()) answer.Json = Common::JsonNode(Common::JsonNode::Kind::Object);
}

HttpAnswer AnswerOf(Transfer& transfer, CURLcode result) {
    long status = 0;
    curl_easy_getinfo(transfer.Easy.get(), CURLINFO_RESPONSE_CODE, &status);
    HttpAnswer answer;
    answer.Failure = KindOf(transfer.Easy.get(), result);
    if (result != CURLE_OK) answer.Error = curl_easy_strerror(result);
    if (result == CURLE_WRITE_ERROR) answer.Error = "The answer is too large";
    answer.Status = static_cast<int>(status);
    curl_header* date = nullptr;
    if (curl_easy_header(transfer.Easy.get(), "Date", 0, CURLH_HEADER, -1, &date) == CURLHE_OK) {
        // curl_getdate gives seconds, or -1 for an unreadable date, which becomes 0. One minute
        // past the start of 1970 gives 60, so 60000 milliseconds.
        answer.Date = std::max<int64_t>(curl_getdate(date->value, nullptr), 0) * 1000;
    }
    answer.Body = std::move(transfer.Body);
    if (result == CURLE_OK) ReadDocument(answer);
    return answer;
}

}  // namespace

/// Owns the thread. The three lists under the lock are all that the two threads share.
class HttpClient::Worker {
public:
    Worker() {
        // Static, so libcurl is set up once for the process however many workers are made.
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = ready == CURLE_OK ? curl_multi_init() : nullptr;
        if (!_multi) throw std::runtime_error("HTTP cannot be started");
        _thread = std::thread([this] { Run(); });
    }

    // After the join no other thread touches _running. The handles must leave _multi before they
    // are freed. Calls still under way end without an answer.
    ~Worker() {
        Tell([this] { _stopping = true; });
        _thread.join();
        for (auto& [id, transfer] : _running) curl_multi_remove_handle(_multi, transfer->Easy.get());
        _running.clear();
        curl_multi_cleanup(_multi);
    }

    void Start(Id id, std::shared_ptr<const HttpCall> call, int64_t timeoutInMilliseconds) {
        auto transfer = std::make_unique<Transfer>();
        transfer->Id = id;
        transfer->Call = std::move(call);
        transfer->TimeoutInMilliseconds = timeoutInMilliseconds;
        Tell([&] { _started.push_back(std::move(transfer)); });
    }

    void Cancel(Id id) {
        Tell([&] { _cancelled.push_back(id); });
    }

    std::vector<std::pair<Id, HttpAnswer>> TakeFinished() {
        std::lock_guard lock(_mutex);
        return std::exchange(_finished, {});
    }

private:
    // Only the first order since the last TakeOrders wakes the thread: three quick Sends cause one
    // wake-up. One that comes before the poll is not lost, as the next poll returns at once.
    template <class Change>
    void Tell(Change&& change) {
        bool isAwake = false;
        {
            std::lock_guard lock(_mutex);
            change();
            isAwake = std::exchange(_hasOrders, true);
        }
        if (!isAwake) curl_multi_wakeup(_multi);
    }

    void Run() {
        while (TakeOrders()) {
            int running = 0;
            curl_multi_perform(_multi, &running);
            FinishTransfers();
            // Waits for network activity, a libcurl timeout or a wake-up, at most one second.
            curl_multi_poll(_multi, nullptr, 0, 1000, nullptr);
        }
    }

    bool TakeOrders() {
        std::vector<std::unique_ptr<Transfer>> started;
        std::vector<Id> cancelled;
        {
            std::lock_guard lock(_mutex);
            if (_stopping) return false;
            _hasOrders = false;
            started.swap(_started);
            cancelled.swap(_cancelled);
        }
        // Started before cancelled: a call sent and cancelled in the same round must be in
        // _running to be found, or it would run on.
        for (auto& transfer : started) Begin(std::move(transfer));
        for (const Id id : cancelled) {
            if (const auto found = _running.find(id); found != _running.end()) End(found);
        }
        return true;
    }

    // A call that cannot be prepared still gets a failed answer, so its receiver is not left
    // waiting.
    void Begin(std::unique_ptr<Transfer> transfer) {
        const Id id = transfer->Id;
        try {
            Prepare(*transfer);
            curl_multi_add_handle(_multi, transfer->Easy.get());
            _running[id] = std::move(transfer);
        } catch (const std::exception& error) {
            HttpAnswer answer;
            answer.Failure = HttpFailure::Other;
            answer.Error = error.what();
            Report(id, std::move(answer));
        }
    }

    void FinishTransfers() {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(_multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            const CURLcode result = message->data.result;
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            // The answer is read before End frees the transfer; result was copied because the
            // message does not outlive the handle's removal.
            Report(transfer->Id, AnswerOf(*transfer, result));
            End(_running.find(transfer->Id));
        }
    }

    void Report(Id id, HttpAnswer answer) {
        std::lock_guard lock(_mutex);
        _finished.emplace_back(id, std::move(answer));
    }

    void End(std::map<Id, std::unique_ptr<Transfer>>::iterator transfer) {
        curl_multi_remove_handle(_multi, transfer->second->Easy.get());
        _running.erase(transfer);
    }

    CURLM* _multi = nullptr;
    std::map<Id, std::unique_ptr<Transfer>> _running;  // the worker thread's

    std::mutex _mutex;
    std::vector<std::unique_ptr<Transfer>> _started;
    std::vector<Id> _cancelled;
    std::vector<std::pair<Id, HttpAnswer>> _finished;
    bool _hasOrders = false;  // the thread has been woken for them
    bool _stopping = false;

    std::thread _thread;
};

HttpClient::HttpClient() : _worker(std::make_unique<Worker>()) {}

HttpClient::~HttpClient() = default;

HttpClient::Id HttpClient::Send(std::shared_ptr<const HttpCall> call, int64_t timeoutInMilliseconds,
                                Receiver receiver) {
    const Id id = ++_lastId;
    _waiting.emplace(id, std::move(receiver));
    _worker->Start(id, std::move(call), timeoutInMilliseconds);
    return id;
}

void HttpClient::Cancel(Id id) {
    // If the answer has already finished, Deliver finds no receiver for it and drops it.
    if (_waiting.erase(id) != 0) _worker->Cancel(id);
}

void HttpClient::Deliver() {
    if (_waiting.empty()) return;
    for (auto& [id, answer] : _worker->TakeFinished()) {
        // Taken out of the map before it is called, so a receiver may itself call Send or Cancel.
        // If it cancels a later call of the same batch, that answer is skipped.
        auto receiver = _waiting.extract(id);
        if (receiver) receiver.mapped()(std::move(answer));
    }
}

}  // namespace Ostrels
