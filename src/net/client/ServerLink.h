// The till's link to its server. An operation that a till without a server does by itself is written once:
//     AtServer(Till_Linked, [&](ServerLink& server) { return server.Ask<OpenBill>(...); }, [&] { return ...; });
#pragma once

#include "core/Types.h"

#include <optional>

template<class C> struct Reply {
    typename C::Answer Answer;
    typename C::AnswerData Data;
};

class ServerLink {
public:
    bool IsConnected();
    bool LogOn(); // one attempt
    void Serve(); // answers what the server has asked meanwhile

    template<class C> std::optional<Reply<C>> Ask(const typename C::Question&, const typename C::Data& = {}) {
        return std::nullopt; // no connection
    }
};

ServerLink& Server();

template<class Ask, class Here> auto AtServer(bool (*asks)(), Ask ask, Here here) {
    return asks() ? ask(Server()) : here();
}
