/*
 * Serves a folder over HTTP and spoils answers on demand. Tests queue faults; each request runs
 * through `Answer` on a thread of the library's pool, which takes the faults that match it, and
 * file bodies go on to `Send`, which streams them in pieces at the wanted speed. One lock guards
 * faults, log and counters, and one condition variable wakes waiting answers when the speed
 * changes or the server ends.
 */
#include "support/ContentServer.h"

#include "support/WebServer.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <utility>

namespace Engine {

ContentServer::ContentServer(std::filesystem::path folder, int port)
    : folder(std::move(folder)), port(port), server(std::make_unique<httplib::Server>()) {
    // A hanging or slow answer occupies its thread until it ends, so others need room beside it.
    server->new_task_queue = [] { return new httplib::ThreadPool(32); };
    WebServer::BePatient(*server);
    // Else several share a port, and each gets some of the requests.
    server->set_socket_options([](socket_t socket) {
        const int isOn = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &isOn, sizeof isOn);
    });
    server->Get(".*", [this](const httplib::Request& request, httplib::Response& response) { Answer(request, response); });
    const std::string host = "127.0.0.1";
    if (port == 0)
        this->port = server->bind_to_any_port(host);
    else if (!server->bind_to_port(host, port))
        this->port = -1;
    // Thrown before the thread starts, so there is nothing to join yet. Both ways to bind end in
    // -1 if they fail.
    if (this->port < 0) throw std::runtime_error("port " + std::to_string(port) + " is taken");
    thread = std::thread([this] { server->listen_after_bind(); });
    while (!server->is_running()) std::this_thread::yield();
}

ContentServer::~ContentServer() {
    {
        // Under the lock, so that an answer can't miss the change between its check and its sleep.
        std::lock_guard guard(lock);
        isStopping = true;
    }
    // Must come before the join: a hanging answer waits for nothing but this, and the server's
    // thread can't end before its answers do.
    changes.notify_all();
    server->stop();
    thread.join();
}

std::string ContentServer::Url() const { return "http://127.0.0.1:" + std::to_string(port); }

void ContentServer::Fail(const std::string& path, int status, int times) { AddFault({Fault::Fail, path, size_t(status), times}); }
void ContentServer::Cut(const std::string& path, size_t afterBytes, int times) { AddFault({Fault::Cut, path, afterBytes, times}); }
void ContentServer::Damage(const std::string& path, int times) { AddFault({Fault::Damage, path, 0, times}); }
void ContentServer::Intercept(const std::string& path, int times) { AddFault({Fault::Intercept, path, 0, times}); }
void ContentServer::Hang(const std::string& path, int times) { AddFault({Fault::Hang, path, 0, times}); }

void ContentServer::IgnoreRange(const std::string& path, int times) { AddFault({Fault::IgnoreRange, path, 0, times}); }

void ContentServer::Throttle(size_t speed) {
    {
        std::lock_guard guard(lock);
        bytesPerSecond = speed;
    }
    // Pieces that wait at the old speed go out at once, and the next ones wait by the new one.
    changes.notify_all();
}

std::vector<std::string> ContentServer::Requests() const {
    std::lock_guard guard(lock);
    return requests;
}

size_t ContentServer::SentBytes() const {
    std::lock_guard guard(lock);
    return sentBytes;
}

int ContentServer::MostAtOnce() const {
    std::lock_guard guard(lock);
    return mostTransfers;
}

void ContentServer::AddFault(Fault fault) {
    std::lock_guard guard(lock);
    faults.push_back(std::move(fault));
}

// Takes one use of the first fault of this kind that has uses left and whose path is empty or the
// same. Without a match `number` keeps its value, which `Send` relies on. Search and countdown
// share one lock, so two requests can't both take the last use.
bool ContentServer::TakeFault(Fault::Kind kind, const std::string& path, size_t& number) {
    std::lock_guard guard(lock);
    const auto fault = std::find_if(faults.begin(), faults.end(), [&](const Fault& one) {
        return one.kind == kind && one.times > 0 && (one.path.empty() || one.path == path);
    });
    if (fault == faults.end()) return false;
    --fault->times;
    number = fault->number;
    return true;
}

void ContentServer::Answer(const httplib::Request& request, httplib::Response& response) {
    // Else the library would cut the range out of any answer, also where there is none.
    const httplib::Ranges ranges = std::exchange(const_cast<httplib::Request&>(request).ranges, {});
    {
        std::lock_guard guard(lock);
        requests.push_back(request.target);
    }
    const std::string path = request.path.substr(1);
    size_t status = 404, unused;
    // The order counts: a request that hangs takes no other fault, and these first three kinds
    // come before the look into the folder, so they work for files that don't exist, too.
    if (TakeFault(Fault::Hang, path, status)) {
        std::unique_lock guard(lock);
        return changes.wait(guard, [this] { return isStopping; });
    }
    if (TakeFault(Fault::Fail, path, status)) {
        response.status = static_cast<int>(status);
        return;
    }
    if (TakeFault(Fault::Intercept, path, status)) return response.set_content("<!DOCTYPE html><title>Welcome</title>", "text/html");
    if (path == "init-query.php") return response.set_content(AnswerQuery(), "application/json");

    const std::filesystem::path file = folder / path;
    // An absolute path would replace the folder in `folder / path`: the target "//etc/hosts"
    // leaves "/etc/hosts" after its first slash is dropped.
    const bool leavesFolder = std::find(file.begin(), file.end(), "..") != file.end() || std::filesystem::path(path).is_absolute();
    if (leavesFolder || !std::filesystem::is_regular_file(file)) {
        response.status = 404;
        return;
    }
    std::ostringstream body;
    body << std::ifstream(file, std::ios::binary).rdbuf();
    // Only a request with a range uses up this fault; a plain one leaves it for later.
    const bool isRange = !ranges.empty() && !TakeFault(Fault::IgnoreRange, path, unused);
    Send(path, std::move(body).str(), isRange ? static_cast<size_t>(ranges[0].first) : 0, response);
}

// Clients that go on with a file ask for all from the start that they name.
void ContentServer::Send(const std::string& path, std::string body, size_t start, httplib::Response& response) {
    if (start > 0) {
        const std::string size = std::to_string(body.size()), last = std::to_string(body.size() - 1);
        const bool isThere = start < body.size();
        response.status = isThere ? 206 : 416;
        response.set_header("Content-Range", "bytes " + (isThere ? std::to_string(start) + "-" + last : "*") + "/" + size);
        body.erase(0, std::min(start, body.size()));
    }
    // Also where the range took everything. Such an answer uses up no Cut or Damage and is not
    // counted as a transfer.
    if (body.empty()) return response.set_content(body, "application/octet-stream");
    // Beyond the last offset, so without a fault it is never reached. A cut after 10 bytes makes
    // it 10: ten bytes go out, and the call for offset 10 returns false.
    size_t end = body.size() + 1, unused; // reached: the connection breaks
    // A transfer that is cut leaves the Damage fault for a later one. The flipped bit keeps the
    // length, so only a look at the content can tell.
    if (!TakeFault(Fault::Cut, path, end) && TakeFault(Fault::Damage, path, unused)) body[body.size() / 2] ^= 1;
    {
        std::lock_guard guard(lock);
        mostTransfers = std::max(mostTransfers, ++transfers);
    }
    // Taken beforehand, since the call below moves the body away, and its arguments are evaluated
    // in no fixed order.
    const size_t size = body.size();
    response.set_content_provider(
        size, "application/octet-stream",
        [this, end, body = std::move(body)](size_t offset, size_t length, httplib::DataSink& sink) {
            if (offset >= end) return false;
            // Small pieces keep the pace even: at 16384 bytes per second a full one waits for a
            // second.
            length = std::min({length, end - offset, size_t{16 * 1024}});
            Wait(length);
            {
                std::lock_guard guard(lock);
                sentBytes += length;
            }
            return sink.write(body.data() + offset, length);
        },
        [this](bool) {
            std::lock_guard guard(lock);
            --transfers;
        });
}

void ContentServer::Wait(size_t bytes) {
    std::unique_lock guard(lock);
    const size_t speed = bytesPerSecond;
    // 0 means no limit, and would be a division by zero below.
    if (!speed) return;
    const std::chrono::duration<double> time(static_cast<double>(bytes) / static_cast<double>(speed));
    changes.wait_for(guard, time, [&] { return isStopping || bytesPerSecond != speed; });
}

// Some clients parse it, others cut it at its commas: so addresses are neither first nor last in their object.
std::string ContentServer::AnswerQuery() const {
    // Stays "1" if version.txt is missing or empty, as a read that finds nothing leaves the string
    // alone.
    std::string version = "1";
    std::ifstream(folder / "version.txt") >> version;
    const std::string address = "\"update_url\":\"" + Url() + "\",";
    return "{\"result\":0," + address + "\"lua_version\":\"" + version + "\",\"param_list\":{\"switch_list\":{\"open_fix\":false}," +
           address + "\"notice\":\"\"}}";
}

} // namespace Engine
