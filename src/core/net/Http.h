// Requests to web servers, each on a connection of its own.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>

class _CHttpPostRequest {
public:
    enum Method { Post, Get };
    enum Encoding { InQuery, Form, Multipart };

    bool SetUrl(std::string_view url, Method = Post, Encoding = Form, uint16_t port = 0); // false: not http or https
    void AddHeader(std::string_view name, std::string_view value);

    // In the place of one of the same name
    void AddParam(const std::string& name, std::string_view value); // a form's is percent-encoded
    void AddPlainParam(const std::string& name, std::string_view value) { Put({name, std::string(value), ""}); }
    bool AddFile(const std::string& name, const Path&);

    std::string Text() const;
    // All that the server sends until it hangs up, or the first so many bytes. Nothing: the request did not reach it.
    std::optional<std::string> Execute(size_t most = 16 << 20) const;

private:
    struct Param {
        std::string Name, Value, FileName;
    };
    void Put(Param);
    std::string Pairs() const;
    std::string Parts() const;

    std::string Host, Target, Headers;
    uint16_t Port = 0;
    bool IsSecure = false;
    Method Verb = Post;
    Encoding Coding = Form;
    std::vector<Param> Params;
};

struct HttpResponse {
    int MinorVersion = 0, Status = 0;
    std::string Reason = {}, Body = {};
    std::vector<std::pair<std::string, std::string>> Headers = {}; // of two with one name the first

    static std::optional<HttpResponse> Read(std::string_view); // nothing: its head or a chunk is malformed
};
