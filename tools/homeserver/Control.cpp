#include "tools/homeserver/Control.h"

#include <sstream>

#include <fmt/format.h>

#include "engine/storage/Files.h"
#include "tools/homeserver/Service.h"
#include "tools/homeserver/Store.h"
#include "tools/homeserver/Transport.h"

namespace Qel::Serving {

ControlSecrets ControlSecrets::Create(const std::filesystem::path& file) {
  const ControlSecrets secrets{NewSecret(), NewSecret()};
  ReplaceFile(file, AsBytes(fmt::format("{}\n{}\n", secrets.command, secrets.answer)));
  return secrets;
}

ControlSecrets ControlSecrets::Read(const std::filesystem::path& file) {
  ControlSecrets secrets;
  std::istringstream lines{std::string(AsText(ReadFile(file).value_or(Bytes())))};
  if (lines >> secrets.command >> secrets.answer) return secrets;
  throw std::runtime_error(fmt::format("no server has left its secret in \"{}\"", file.string()));
}

Answer SendCommand(uint16_t port, const std::filesystem::path& secretFile, const std::string& command) {
  const ControlSecrets secrets = ControlSecrets::Read(secretFile);
  Answer answer = Put(port, Service::CommandPath, secrets.command + "\n" + command);
  const std::string proof = secrets.answer + "\n";
  if (!answer.body.starts_with(proof))
    throw std::runtime_error(fmt::format("the server on port {} is not yours", port));
  answer.body.erase(0, proof.size());
  return answer;
}

}  // namespace Qel::Serving
