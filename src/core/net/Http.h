// Requests to web servers, each on a connection of its own.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

// All that the server sends until it hangs up, or the first so many bytes. Nothing: the request did not reach it.
std::optional<std::string> Http_Exchange(const std::string& host, uint16_t port, bool tls, std::string_view request,
                                         size_t most);
