// Peers on the loopback address that no proper server would be: for one connection each.
#pragma once

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/streambuf.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <future>
#include <openssl/x509v3.h>
#include <string>
#include <thread>

class Peer {
public:
    virtual ~Peer() = default;
    // The port is the one the system gave the acceptor, so this holds from construction on.
    std::string address(const std::string& scheme) const {
        return scheme + "://127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port());
    }

protected:
    using Tcp = boost::asio::ip::tcp;
    using Error = boost::system::error_code;

    // Nobody runs this context: the peers use blocking calls in their own threads. It is declared
    // first because the acceptor is built on it.
    boost::asio::io_context context_;
    // Port 0 asks for any free port. The acceptor listens as soon as it is built, so a client may
    // connect before the peer's thread has reached accept.
    Tcp::acceptor acceptor_{context_, {boost::asio::ip::address_v4::loopback(), 0}};
};

// Hears a request and says exactly what it was told to, then hangs up, or stays silent on the line until it is
// destroyed.
class RawPeer : public Peer {
public:
    enum class Then { HangUp, StaySilent };

    RawPeer(std::string reply, Then then)
        : thread_([this, reply = std::move(reply), then] {
            // Every call takes this error code, because an exception leaving the thread would end
            // the whole program.
            Error error;
            Tcp::socket client(context_);
            acceptor_.accept(client, error);
            boost::asio::streambuf request;
            // Reads at least to the blank line that ends the headers; a body is not waited for.
            boost::asio::read_until(client, request, "\r\n\r\n", error);
            boost::asio::write(client, boost::asio::buffer(reply), error);
            if (then == Then::StaySilent) ended_.get_future().wait();
        }) {}
    // The order matters: release a thread that stays silent, then wake one that still waits in
    // accept, and only then join. The socket closes at the end of its statement, so a thread woken
    // this way reads an end and finishes.
    ~RawPeer() override {
        ended_.set_value();
        Error ignored;
        Tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored); // in case nobody came
        thread_.join();
    }

private:
    // Declared before the thread, which may wait on it at once, and destroyed after it.
    std::promise<void> ended_;
    std::thread thread_;
};

// Accepts a WebSocket, sends a frame that no peer may send, and stays on the line until it is destroyed.
class BrokenPeer : public Peer {
public:
    ~BrokenPeer() override {
        ended_.set_value();
        Error ignored;
        Tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored);
        thread_.join();
    }

private:
    void run() {
        Error error;
        boost::beast::websocket::stream<Tcp::socket> stream(context_);
        acceptor_.accept(stream.next_layer(), error);
        stream.accept(error);
        // Goes to the socket below the WebSocket stream, which would not send such a frame itself:
        // 0xff sets all reserved bits and an undefined opcode. The length is given because the
        // second byte is zero.
        boost::asio::write(stream.next_layer(), boost::asio::buffer("\xff\0", 2), error);
        ended_.get_future().wait();
    }

    std::promise<void> ended_;
    // Starts as the last member, when everything that run() uses has been built.
    std::thread thread_{[this] { run(); }};
};

// Echoes one WebSocket message over TLS, with a certificate for 127.0.0.1 that it has signed itself.
class SecurePeer : public Peer {
public:
    // Builds the key and the certificate in memory, hands both to the TLS context, keeps the
    // certificate as PEM text for clients that are to accept it, and only then starts the thread.
    SecurePeer() {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* certificate = X509_new();
        // Versions count from zero, so 2 is X.509 version 3, the first with extensions.
        X509_set_version(certificate, 2);
        // Valid from a minute ago for an hour from now, so that the first second is no borderline
        // case.
        X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("peer"), -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        // Clients connect to a number and not to a name, so the address has to stand here; the
        // common name "peer" would not match it.
        X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        X509_add_ext(certificate, address, -1);
        // Signing comes last, because the signature covers all the fields set above.
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX_use_certificate(tls_.native_handle(), certificate);
        SSL_CTX_use_PrivateKey(tls_.native_handle(), key);

        BIO* text = BIO_new(BIO_s_mem());
        PEM_write_bio_X509(text, certificate);
        char* data = nullptr;
        const long size = BIO_get_mem_data(text, &data);
        // The data belongs to the BIO, so it is copied before that is freed. The TLS context holds
        // its own references to key and certificate.
        certificate_.assign(data, std::size_t(size));
        BIO_free(text);
        X509_EXTENSION_free(address);
        X509_free(certificate);
        EVP_PKEY_free(key);
        thread_ = std::thread([this] { run(); });
    }
    // No promise is needed, as run() ends when its client leaves. A client that is still connected
    // has to close first, or the join waits for it.
    ~SecurePeer() override {
        Error ignored;
        Tcp::socket(context_).connect(acceptor_.local_endpoint(), ignored);
        thread_.join();
    }

    const std::string& certificate() const { return certificate_; }

private:
    void run() {
        Error error;
        boost::beast::websocket::stream<boost::beast::ssl_stream<Tcp::socket>> stream(context_, tls_);
        acceptor_.accept(boost::beast::get_lowest_layer(stream), error);
        stream.next_layer().handshake(boost::asio::ssl::stream_base::server, error);
        // After a failed handshake, as with a client that rejects the certificate, the remaining
        // steps are skipped and the thread ends.
        if (!error) stream.accept(error);
        boost::beast::flat_buffer message;
        if (!error) stream.read(message, error);
        if (!error) stream.write(message.data(), error);
        if (!error) stream.read(message, error); // the other side's end
    }

    boost::asio::ssl::context tls_{boost::asio::ssl::context::tls_server};
    std::string certificate_;
    std::thread thread_;
};
