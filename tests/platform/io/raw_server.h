// A server that says exactly what a test gives it, however wrong.
#pragma once
#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <string>
#include <thread>

class RawServer {
public:
    using Talk = std::function<void(std::function<void(const std::string&)> say, const std::string& question)>;

    explicit RawServer(Talk talk, const std::string& certificate = "", const std::string& key = "")
        : m_talk(std::move(talk)), m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof place;
        bind(m_socket, reinterpret_cast<sockaddr*>(&place), length);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &length);
        port = ntohs(place.sin_port);
        listen(m_socket, 10);
        if (!certificate.empty()) {
            m_secret = SSL_CTX_new(TLS_server_method());
            SSL_CTX_use_certificate_file(m_secret, certificate.c_str(), SSL_FILETYPE_PEM);
            SSL_CTX_use_PrivateKey_file(m_secret, key.c_str(), SSL_FILETYPE_PEM);
        }
        m_thread = std::thread([this] { Serve(); });
    }
    ~RawServer() {
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
        SSL_CTX_free(m_secret);
    }
    int port = 0;
    std::atomic<bool> resets{false};  // ends connections as a crash would, not as a farewell
    std::string Address() const {
        return (m_secret ? "https" : "http") + ("://127.0.0.1:" + std::to_string(port)) + "/";
    }

private:
    void Serve() {
        for (int guest; (guest = accept(m_socket, nullptr, nullptr)) >= 0; close(guest)) {
            SSL* secure = m_secret ? SSL_new(m_secret) : nullptr;
            if (secure) SSL_set_fd(secure, guest), SSL_accept(secure);
            std::string question;
            char piece[4096];
            for (long length = 1; length > 0 && !question.ends_with("\r\n\r\n"); question.append(piece, size_t(length)))
                length =
                    std::max(0l, secure ? SSL_read(secure, piece, sizeof piece) : read(guest, piece, sizeof piece));
            const auto say = [&](const std::string& text) {
                if (secure)
                    SSL_write(secure, text.data(), int(text.size()));
                else
                    (void)!send(guest, text.data(), text.size(), MSG_NOSIGNAL);
            };
            if (!question.empty()) m_talk(say, question);
            const linger now{1, 0};
            if (resets) setsockopt(guest, SOL_SOCKET, SO_LINGER, &now, sizeof now);
            if (secure) SSL_shutdown(secure);
            SSL_free(secure);
        }
    }
    const Talk m_talk;
    const int m_socket;
    SSL_CTX* m_secret = nullptr;
    std::thread m_thread;
};
