// The room server's end of a connection on the loopback address, over a plain socket or a WebSocket. Its calls wait for
// what they ask for.
#pragma once

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <boost/beast/websocket.hpp>

#include <memory>
#include <string>

class RoomPeer {
public:
    virtual ~RoomPeer() = default;

    int port() const { return acceptor_.local_endpoint().port(); }

    virtual void accept() = 0;
    virtual std::string read(std::size_t size) = 0;
    virtual void write(const std::string& bytes) = 0;
    virtual void close() = 0; // the other end may have gone first

protected:
    using Tcp = boost::asio::ip::tcp;

    boost::asio::io_context context_;
    Tcp::acceptor acceptor_{context_, {boost::asio::ip::address_v4::loopback(), 0}};
};

class SocketPeer : public RoomPeer {
public:
    void accept() override { acceptor_.accept(socket_); }

    std::string read(std::size_t size) override {
        std::string bytes(size, '\0');
        boost::asio::read(socket_, boost::asio::buffer(bytes));
        return bytes;
    }

    void write(const std::string& bytes) override { boost::asio::write(socket_, boost::asio::buffer(bytes)); }
    void close() override { socket_.close(); }

private:
    Tcp::socket socket_{context_};
};

class WebSocketPeer : public RoomPeer {
public:
    void accept() override {
        acceptor_.accept(socket_.next_layer());
        boost::beast::flat_buffer buffer;
        boost::beast::http::request<boost::beast::http::string_body> request;
        boost::beast::http::read(socket_.next_layer(), buffer, request);
        target = std::string(request.target());
        socket_.accept(request);
        socket_.binary(true);
    }

    // One message; it must be of this size and binary.
    std::string read(std::size_t size) override {
        boost::beast::flat_buffer buffer;
        socket_.read(buffer);
        const std::string bytes = boost::beast::buffers_to_string(buffer.data());
        return socket_.got_binary() && bytes.size() == size ? bytes : "not one binary message of that size";
    }

    // In messages of one to seven bytes.
    void write(const std::string& bytes) override {
        for (std::size_t position = 0, length = 1; position < bytes.size();
             position += length, length = length % 7 + 1) {
            socket_.write(boost::asio::buffer(bytes.substr(position, length)));
        }
    }

    void close() override {
        boost::system::error_code gone;
        socket_.close(boost::beast::websocket::close_code::normal, gone);
    }

    std::string target; // the path that was asked for

private:
    boost::beast::websocket::stream<Tcp::socket> socket_{context_};
};
