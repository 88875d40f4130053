/*
 * Runs an HTTP server on a free local port with one handler for GET, DELETE, POST and PUT. The
 * constructor returns once the server runs; the destructor stops it and waits for its thread.
 */
#include "support/WebServer.h"

WebServer::WebServer(httplib::Server::Handler answer) {
    for (auto add : {&httplib::Server::Get, &httplib::Server::Delete}) (server.*add)(".*", answer);
    server.Post(".*", answer);
    server.Put(".*", answer);
    BePatient(server);
    port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
}

WebServer::~WebServer() {
    server.stop();
    thread.join();
}

void WebServer::Echo(const httplib::Request& request, httplib::Response& response) {
    std::string text = request.method + " " + request.target;
    // A header that didn't come leaves no label: a GET of "/a" without both gives "GET /a body=".
    for (const auto& [label, header] : {std::pair{" type=", "Content-Type"}, std::pair{" length=", "Content-Length"}})
        if (request.has_header(header)) text += label + request.get_header_value(header);
    response.set_content(text + " body=" + request.body, "text/plain");
}
