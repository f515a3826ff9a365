/*
 * Joins a transport, a service and the battle servers behind one object that other threads can
 * call. Calls that touch the service or its store hand a lambda to the transport's Run, which
 * carries it out on the server's thread, and results come back through captured locals. Account
 * and match changes are made inside a store transaction. A match is seated first, then its battle
 * server starts, and only then are its tickets opened and its messages sent.
 */
#include "tools/homeserver/HomeServer.h"

#include "proto/home_push.pb.h"
#include "tools/homeserver/Commands.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Matching.h"
#include "tools/homeserver/NewAccount.h"
#include "tools/homeserver/Service.h"
#include "tools/homeserver/Transport.h"

namespace Qel {

using Serving::Outgoing;

struct HomeServer::Parts {
  // The command callback holds a reference to a HomeServer whose `parts` isn't set yet, so no
  // command may run before this constructor has returned.
  Parts(HomeServer& server, const Options& options)
      : transport(options.port, options.requestTimeLimit),
        service(options, "http://" + transport.Address(),
                [&server](std::string_view command) { return Serving::RunCommand(server, command); }),
        battleServers(options.battleServer, transport.Address(), options.language) {
    service.SendPushesWith([this](int64_t userId, const std::string& push) {
      // Everybody is 0, so a push for user 0 would otherwise go to every listener.
      if (userId != Everybody) SendHere(userId, Outgoing::Kind::Message, push);
    });
    if (!options.battleServer.empty()) service.HostMatches(battleServers);
  }

  // For callers on other threads. SendHere does the work, and its count is 0 if the user has no
  // open channel.
  int Send(int64_t userId, Outgoing::Kind kind, const std::string& bytes) {
    int count = 0;
    transport.Run([&] { count = SendHere(userId, kind, bytes); });
    return count;
  }
  // On the server's thread only.
  int SendHere(int64_t userId, Outgoing::Kind kind, const std::string& bytes) {
    int count = 0;
    for (const int64_t listener : transport.Listeners()) {
      if (userId != Everybody && userId != listener) continue;
      transport.Send(listener, {kind, bytes});
      ++count;
    }
    return count;
  }

  // The order of these members matters: the other two are constructed with the transport's
  // address, so it has to exist first.
  Serving::Transport transport;
  Serving::Service service;
  Serving::BattleServers battleServers;
};

HomeServer::HomeServer(Options options) : parts(std::make_unique<Parts>(*this, options)) {
  // Requests are let in only now that `parts` is set, since a command reaches back into this
  // object.
  parts->transport.Start(parts->service);
}

// The members are destroyed in reverse order, the transport last. It has to stop before that, or
// it could still call a service that is gone.
HomeServer::~HomeServer() { parts->transport.Stop(); }

uint16_t HomeServer::Port() const { return parts->transport.Port(); }

std::string HomeServer::Address() const { return parts->transport.Address(); }

void HomeServer::Inject(Fault fault) {
  // Here and below, the lambda refers to the caller's parameters and locals, which relies on Run
  // returning only after the lambda is done.
  parts->transport.Run([&] { parts->service.Inject(std::move(fault)); });
}

void HomeServer::ClearFaults() {
  parts->transport.Run([&] { parts->service.ClearFaults(); });
}

void HomeServer::StartMaintenance(std::string text) {
  parts->transport.Run([&] { parts->service.SetMaintenance(std::move(text)); });
}

void HomeServer::EndMaintenance() {
  parts->transport.Run([&] { parts->service.SetMaintenance(std::nullopt); });
}

void HomeServer::Advance(std::chrono::milliseconds time) {
  parts->transport.Run([&] { parts->service.Advance(time); });
}

void HomeServer::EndSessions() {
  parts->transport.Run([&] { parts->service.Storage().EndAllSessions(); });
}

std::string HomeServer::OpenAccount(const std::string& name) {
  const std::string code = Serving::NewSecret();
  parts->transport.Run([&] {
    Serving::Store& store = parts->service.Storage();
    Serving::Outbox outbox;
    Serving::Context context{store, parts->service.Place(), outbox};
    // The account is opened first and its id stored under the code. One transaction holds both, so
    // no account is left without the code that opens it.
    store.Transact([&] { store.AddKey(Serving::KeyKind::UserCode, code, Serving::OpenAccount(context, name, 0)); });
  });
  return code;
}

int HomeServer::Push(int64_t userId, const ::Push& push) { return PushMessage(userId, push.SerializeAsString()); }

int HomeServer::PushMessage(int64_t userId, std::string bytes) {
  return parts->Send(userId, Outgoing::Kind::Message, std::move(bytes));
}

int HomeServer::PushStream(int64_t userId, std::string bytes) {
  return parts->Send(userId, Outgoing::Kind::Stream, std::move(bytes));
}

int HomeServer::ClosePush(int64_t userId, std::string text) {
  return parts->Send(userId, Outgoing::Kind::Close, std::move(text));
}

int HomeServer::DropPush(int64_t userId) { return parts->Send(userId, Outgoing::Kind::Drop, {}); }

Serving::Match HomeServer::SeatListeners(int stageId) {
  std::vector<Serving::Seat> seats;
  // Listeners makes a Run of its own, so it is called before the one below and not inside it. A
  // user whose channel closes between the two is still seated.
  for (const int64_t userId : Listeners()) seats.push_back({.userId = userId});
  Serving::Match match;
  parts->transport.Run([&] {
    Serving::Store& store = parts->service.Storage();
    store.Transact([&] { match = Serving::SeatPlayers(store, parts->service.Place(), seats, stageId); });
  });
  return match;
}

int HomeServer::StartMatch(int stageId, std::optional<Detour> detour) {
  Serving::Match match = SeatListeners(stageId);
  // With a server port of 7000 and a relay port of 7001, the match keeps 7000 while each
  // invitation names 7001. Both have to be set before the match is started and its tickets are
  // opened.
  if (detour) {
    match.port = detour->serverPort;
    for (auto& [userId, invitation] : match.invitations)
      invitation.mutable_matchingcompleted()->mutable_gameliftsession()->set_port(detour->relayPort);
  }
  parts->transport.Run([&] {
    // Comes before the tickets, so if the start throws, nobody is invited to a match without a
    // server.
    parts->battleServers.Start(match);
    Serving::Store& store = parts->service.Storage();
    Serving::Outbox outbox;
    Serving::Context context{store, parts->service.Place(), outbox};
    store.Transact([&] { Serving::OpenTicket(context, match); });
    // Sent after the transaction, so players hear nothing of a match whose changes weren't kept.
    outbox.Send(context.site);
  });
  return int(match.invitations.size());
}

std::vector<int64_t> HomeServer::Listeners() {
  std::vector<int64_t> users;
  parts->transport.Run([&] { users = parts->transport.Listeners(); });
  return users;
}

// Asked on the caller's thread, without Run, so the transport must be able to answer while its own
// thread works.
size_t HomeServer::WithheldCount() const { return parts->transport.WithheldCount(); }

std::vector<std::string> HomeServer::Seen() {
  std::vector<std::string> names;
  parts->transport.Run([&] { names = parts->service.Seen(); });
  return names;
}

std::vector<std::string> HomeServer::BugReports() {
  std::vector<std::string> texts;
  parts->transport.Run([&] { texts = parts->service.Storage().BugReports(); });
  return texts;
}

}  // namespace Qel
