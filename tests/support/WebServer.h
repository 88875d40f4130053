#pragma once

#include <atomic>
#include <httplib.h>

// Answers each request on 127.0.0.1 with what the test's function says, on threads of its own.
class WebServer {
public:
    explicit WebServer(httplib::Server::Handler answer);
    ~WebServer();

    std::string Url(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(port) + path; }
    // Clients may be busy for long: on a slow machine a frame that compiles shaders takes half a minute.
    static void BePatient(httplib::Server& server) {
        constexpr int seconds = 60;
        server.set_keep_alive_timeout(seconds); // for the first request, too
        server.set_read_timeout(seconds);
        server.set_write_timeout(seconds);
        server.set_keep_alive_max_count(1); // else stopping waits for idle clients
    }
    // Answers with what came: "POST /path?query type=text/plain length=2 body=hi"
    static void Echo(const httplib::Request& request, httplib::Response& response);

private:
    httplib::Server server;
    int port;
    std::thread thread;
};

// Answers that come when the test says so. A server cannot end before.
class HeldAnswers {
public:
    std::atomic<int> asked = 0, sent = 0, whole = 0; // the latter without those that nobody took

    void Give(httplib::Response& response, const std::string& body, const std::string& type) {
        ++asked;
        isHeld.wait(true);
        const auto write = [body](size_t from, size_t size, httplib::DataSink& sink) { return sink.write(body.data() + from, size); };
        response.set_content_provider(body.size(), type, write, [this](bool isWhole) { whole += isWhole, ++sent; });
    }
    void LetGo() {
        isHeld = false;
        isHeld.notify_all();
    }

private:
    std::atomic<bool> isHeld = true;
};
