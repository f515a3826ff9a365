#pragma once

#include <optional>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/object/Object.h"
#include "engine/task/Task.h"
#include "online/masterdata/ParamException.h"

namespace Qel {

// One catalogue as the loaders see it, whatever its rows are: where they come from, and when they are asked for again.
// Each is a service of its own, or belongs to the ParamTextCatalog.
class ParamBase : public Object {
 public:
  // Reads the local copy, the first time, and asks the server for anything newer. Does nothing within a minute of the
  // last answer, nor with `useCache` when it is loaded. Loads that overlap share one exchange.
  // Fails with ParamException; the rows held then stay.
  Task<> Load(bool useCache);
  // Removes the local copy, so that the next load fetches everything. The rows held stay.
  void Delete();
  // Replaces the rows by those of a serialized Store, or throws ParamException and leaves them. It is how a load
  // ends, and how a test supplies rows without a server.
  void Accept(ByteView store);

  // It has rows and no load is under way. Look-ups work during a load too.
  bool IsLoaded() const { return hasRows && loading.IsDone(); }
  const std::string& Name() const { return name; }
  std::string Describe() const override { return name; }

 protected:
  ParamBase(std::string name, std::string localFileName);

  // Returns the digest of the rows, if they come with one. Throws before it changes anything.
  virtual std::optional<std::string> ReplaceRows(ByteView store) = 0;
  // The rows have just been replaced. It must not throw.
  virtual void OnResetItems() {}
  // Throws unless there are rows, or are about to be.
  void RequireRows() const;

 private:
  Task<> Refresh();
  void ReadLocalCopy();

  const std::string name;
  const std::string localFileName;
  std::optional<std::string> digest;
  std::optional<double> answeredAt;  // in real time
  Task<> loading;
  bool hasRows = false;
  bool triedLocalCopy = false;
};

}  // namespace Qel
