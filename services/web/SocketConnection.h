#pragma once
#include <boost/asio/awaitable.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <string>

#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

// Serves a request to become a WebSocket until either side ends it. `token` is the access token of its address.
boost::asio::awaitable<void> ServeSocket(SocketChannel& channel, boost::beast::tcp_stream stream,
                                         boost::beast::http::request<boost::beast::http::string_body> request,
                                         std::string token);

}  // namespace Ostrels::Online
