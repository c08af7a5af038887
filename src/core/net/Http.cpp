#include "core/net/Http.h"

#include "core/file/File.h"
#include "core/net/TcpStream.h"
#include "core/ports/Deadline.h"

namespace {

constexpr const char* PartBoundary = "---------------------boundarymarkerASKDFasqweqwe902388";

std::string PercentEncoded(std::string_view value) {
    std::string text;
    for (const uint8_t letter : value) {
        char code[4];
        const bool isPlain = (letter < 128 && isalnum(letter)) || letter == '-' || letter == '.' || letter == ':';
        snprintf(code, sizeof code, isPlain ? "%c" : "%%%02X", letter);
        text += code;
    }
    return text;
}

bool IsWordOfHttp(std::string_view text, const char* word) { return Stringx(text).IsSame(word); }

std::optional<std::string> TakeHttpLine(std::string_view& rest) {
    const size_t end = rest.find('\n');
    if (end == rest.npos) return {};
    const std::string line(rest.substr(0, end - (end > 0 && rest[end - 1] == '\r')));
    rest.remove_prefix(end + 1);
    return line;
}

// The line end behind a chunk passes for a chunk of no length.
std::optional<std::string> Unchunked(std::string_view rest) {
    std::string body;
    while (!rest.empty()) {
        const auto size = TakeHttpLine(rest);
        if (!size || size->size() > 19) return {};
        const std::string_view chunk = rest.substr(0, strtoull(size->c_str(), nullptr, 16));
        body += chunk;
        rest.remove_prefix(chunk.size());
    }
    return body;
}

} // namespace

bool _CHttpPostRequest::SetUrl(std::string_view url, Method verb, Encoding coding, uint16_t port) {
    const size_t colon = url.find("://");
    IsSecure = IsWordOfHttp(url.substr(0, colon), "https");
    if (colon == url.npos || (!IsSecure && !IsWordOfHttp(url.substr(0, colon), "http"))) return false;
    url.remove_prefix(colon + 3);
    Host = url.substr(0, url.find('/'));
    Target = url.size() > Host.size() ? url.substr(Host.size()) : "/";
    Port = port ? port : IsSecure ? 443 : 80;
    Verb = verb;
    Coding = coding;
    return true;
}

void _CHttpPostRequest::AddHeader(std::string_view name, std::string_view value) {
    Headers.append(name).append(": ").append(value).append("\r\n");
}

void _CHttpPostRequest::Put(Param param) {
    const auto old = std::ranges::find(Params, param.Name, &Param::Name);
    (old == Params.end() ? Params.emplace_back() : *old) = std::move(param);
}

void _CHttpPostRequest::AddParam(const std::string& name, std::string_view value) {
    AddPlainParam(name, Coding == Form ? PercentEncoded(value) : value);
}

bool _CHttpPostRequest::AddFile(const std::string& name, const Path& file) {
    const auto bytes = File_Read(file);
    if (bytes) Put({name, {bytes->begin(), bytes->end()}, std::string(file.FileName().View())});
    return bytes.has_value();
}

std::string _CHttpPostRequest::Pairs() const {
    std::string text;
    for (const Param& param : Params) text += (text.empty() ? "" : "&") + param.Name + "=" + param.Value;
    return text;
}

std::string _CHttpPostRequest::Parts() const {
    std::string text = std::string("--") + PartBoundary;
    for (const auto& [name, value, file] : Params) {
        text += "\r\nContent-Disposition: form-data; name=" + name + "; ";
        if (!file.empty()) text += "FileName=" + file + "\r\nContent-Type: application/octet-stream";
        text += "\r\n\r\n" + value + "\r\n--" + PartBoundary;
    }
    return text + "--\r\n";
}

std::string _CHttpPostRequest::Text() const {
    const bool hasBody = Verb == Post && Coding != InQuery;
    const std::string body = !hasBody ? "" : Coding == Form ? Pairs() : Parts();
    std::string head = (Verb == Post ? "POST " : "GET ") + Target + (hasBody ? "" : "?" + Pairs());
    head += " HTTP/1.1\r\nHost: " + Host + "\r\n" + Headers;
    if (Verb == Post) {
        head += Coding == Multipart ? std::string("Content-Type: multipart/form-data, boundary=") + PartBoundary
                                    : "Content-Type: application/x-www-form-urlencoded";
        head += "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n";
    }
    return head + "Connection: close\r\n\r\n" + body;
}

std::optional<std::string> _CHttpPostRequest::Execute(size_t most) const {
    constexpr int stepMs = 30000;
    TcpStream server = TcpStream::Connect(Host, Port, stepMs, IsSecure);
    if (!server.IsOpen()) return {};
    server.Write(Text());
    if (!server.Flush(stepMs)) return {};
    std::string reply;
    const Deadline end(stepMs); // of all of it: one that came byte by byte would hold the till for hours
    for (uint8_t next; reply.size() < most && server.Read({&next, 1}, end.Left());) {
        reply += static_cast<char>(next);
        const Bytes more = server.Arrived();
        reply.append(more.begin(), more.end());
    }
    reply.resize(std::min(reply.size(), most));
    return reply;
}

std::optional<HttpResponse> HttpResponse::Read(std::string_view rest) {
    HttpResponse response;
    auto line = TakeHttpLine(rest);
    int reasonAt = 0;
    if (!line || sscanf(line->c_str(), "HTTP/1.%1d %3d %n", &response.MinorVersion, &response.Status, &reasonAt) != 2)
        return {};
    response.Reason = line->substr(reasonAt);
    bool isChunked = false;
    while ((line = TakeHttpLine(rest)) && !line->empty()) {
        const size_t colon = line->find(':');
        if (colon == line->npos) return {};
        const std::string name = line->substr(0, colon);
        const std::string value = line->substr(std::min(line->find_first_not_of(" \t", colon + 1), line->size()));
        isChunked |= IsWordOfHttp(name, "Transfer-Encoding") && value == "chunked";
        if (std::ranges::none_of(response.Headers, [&](const auto& header) { return header.first == name; }))
            response.Headers.emplace_back(name, value);
    }
    const auto body = isChunked ? Unchunked(rest) : std::string(rest);
    if (!line || !body) return {};
    response.Body = *body;
    return response;
}
