#pragma once

#include <httplib.h>

// Answers each request on 127.0.0.1 with what the test's function says, on threads of its own.
class WebServer {
public:
    explicit WebServer(httplib::Server::Handler answer);
    ~WebServer();

    std::string Url(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(port) + path; }
    // Answers with what came: "POST /path?query type=text/plain length=2 body=hi"
    static void Echo(const httplib::Request& request, httplib::Response& response);

private:
    httplib::Server server;
    int port;
    std::thread thread;
};
