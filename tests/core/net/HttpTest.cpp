#include "core/net/Http.h"

#include "core/net/DebugServer.h"
#include "core/net/Json.h"

#include <gtest/gtest.h>

namespace {

TEST(HttpRequest, CarriesItsParametersAsItsEncodingSays) {
    _CHttpPostRequest request;
    EXPECT_FALSE(request.SetUrl("ftp://host"));
    ASSERT_TRUE(request.SetUrl("HTTPS://host", _CHttpPostRequest::Get));
    request.AddParam("a", "first");
    request.AddParam("b", "-1.5");
    request.AddParam("a", "x &\xE9");
    request.AddHeader("Accept", "*/*");
    EXPECT_EQ(request.Text(),
              "GET /?a=x%20%26%E9&b=-1.5 HTTP/1.1\r\nHost: host\r\nAccept: */*\r\nConnection: close\r\n\r\n");
    request.SetUrl("http://host/in", _CHttpPostRequest::Post, _CHttpPostRequest::Multipart);
    EXPECT_FALSE(request.AddFile("c", "\\nowhere"));
    EXPECT_EQ(Stringx(request.Text()).Count("\r\n-----------------------boundary"), 3);
    EXPECT_TRUE(request.Text().ends_with("902388--\r\n"));
}

TEST(HttpResponse, JoinsItsChunksIntoATree) {
    const std::string head = "HTTP/1.1 200 All right\r\nA: 1\r\nA: 2\ntransfer-encoding: chunked\r\n\r\n";
    const auto response =
        HttpResponse::Read(head + "4\r\n{\"a\"\r\n21;x\r\n:12, \"s\":\"\\t\\u00e9\\\"\",\"l\":[true]}\r\n0\r\n\r\n");
    ASSERT_TRUE(response);
    EXPECT_EQ(response->Reason, "All right");
    EXPECT_EQ(response->Headers.size(), 2u);
    const auto tree = JsonNode::Read(response->Body);
    ASSERT_TRUE(tree) << response->Body;
    EXPECT_EQ(tree->Child("a").AsInt(), 12);
    EXPECT_EQ(tree->Child("s").GetString(), "\t\xE9\"");
    EXPECT_EQ(tree->Child("l").Children.at(0).AsInt(), 1);
    EXPECT_EQ(tree->Child("b").Child("c").Type, JsonNode::None);

    EXPECT_FALSE(HttpResponse::Read(head.substr(0, head.size() - 2)));
    EXPECT_FALSE(HttpResponse::Read(head + std::string(20, '0') + "\r\n"));
    EXPECT_FALSE(JsonNode::Read("{\"a\":\"b"));
    EXPECT_FALSE(JsonNode::Read(std::string(100000, '[')));
}

TEST(DebugServer, GreetsEachConsoleAndSendsItTheTrace) {
    _CDebugServer server({{127, 0, 0, 1}, 0});
    server.Trace(nullptr, "lost");
    for (int n = 0; n < 2; n++) {
        TcpStream console = TcpStream::Connect({{127, 0, 0, 1}, server.Port()}, 20000);
        console.Write("typed");
        std::string line;
        for (int greeting = 0; greeting < 3; greeting++) ASSERT_TRUE(console.Line(line, 20000));
        server.Trace("on ", "line %d", {n});
        EXPECT_TRUE(console.Line(line, 20000));
        EXPECT_EQ(line, "on line " + std::to_string(n));
    }
}

} // namespace
