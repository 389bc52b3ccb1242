/*
 * Offers GET, POST, PUT and DELETE calls that return a TessikRequestHandle, which also holds the
 * backend's error. Each verb converts its retries with TriesOf and goes through Send, which makes
 * the handle and leaves the work to the base's SendWith. Templates cannot be virtual: PostAsync
 * called through a plain HttpRequests gives a handle without TessikError.
 */
#pragma once
#include "framework/services/backend/TessikRequestHandle.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

/// The HTTP layer once more, for the game's backend alone: with its own connections, answers, events and pause.
class TessikHttpRequestsModule : public HttpRequests {
public:
    template <class T = ResponseHandle>
    TessikRequestHandlePtr<T> GetAsync(const std::string& uri, const Json& headers, bool logEvent, int retries) {
        return Send<T>("GET", uri, {}, headers, logEvent, TriesOf(retries));
    }
    template <class T = ResponseHandle>
    TessikRequestHandlePtr<T> PostAsync(const std::string& uri, const Json& body, const Json& headers, bool logEvent,
                                        int retries) {
        return Send<T>("POST", uri, body, headers, logEvent, TriesOf(retries));
    }
    template <class T = ResponseHandle>
    TessikRequestHandlePtr<T> PutAsync(const std::string& uri, const Json& body, const Json& headers, bool logEvent,
                                       int retries) {
        return Send<T>("PUT", uri, body, headers, logEvent, TriesOf(retries));
    }
    template <class T = ResponseHandle>
    TessikRequestHandlePtr<T> DeleteAsync(const std::string& uri, const Json& body, const Json& headers, bool logEvent,
                                          int retries) {
        return Send<T>("DELETE", uri, body, headers, logEvent, TriesOf(retries));
    }
    // Here retries is already the result of TriesOf; a value passed straight to Send skips that
    // conversion.
    template <class T = ResponseHandle>
    TessikRequestHandlePtr<T> Send(const std::string& method, const std::string& uri, const Json& content,
                                   const Json& headers, bool logEvent, int retries) {
        return SendWith(std::make_shared<TessikRequestHandle<T>>(), method, uri, content, headers, logEvent, retries);
    }

    // For calls that are not sent: TessikModule uses it while it has no address, so a refusal
    // reaches its callers as the usual type of handle.
    template <class T>
    TessikRequestHandlePtr<T> GetErrorRequestHandle(T defaultValue, const std::string& message) {
        return FailedHandle(std::make_shared<TessikRequestHandle<T>>(), std::move(defaultValue), message);
    }
};

}  // namespace Ostrels
