// Runs one WebSocket from its handshake to its end.
#pragma once

#include "hall/Socket.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>

namespace hall {

boost::asio::awaitable<void> runSocket(boost::asio::ip::tcp::socket& connection,
                                       const boost::beast::http::request<boost::beast::http::string_body>& handshake,
                                       Request request, SocketService service);

} // namespace hall
