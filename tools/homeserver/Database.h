#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;

namespace Qel::Serving {

struct DatabaseError : std::runtime_error {
  using runtime_error::runtime_error;
};

// One SQLite file, owned by the Store. Statements are made of literals and values are bound, so no input becomes SQL.
// Every failure is a DatabaseError.
class Database {
 public:
  using Argument = std::variant<int64_t, std::string_view>;

  // The columns of one row of a result: numbers, and texts or bytes.
  struct Row {
    std::vector<std::variant<int64_t, std::string>> columns;

    int64_t Number(size_t column) const { return std::get<int64_t>(columns.at(column)); }
    const std::string& Bytes(size_t column) const { return std::get<std::string>(columns.at(column)); }
  };

  // Makes the file if need be, readable for this user alone. With an empty path the tables live in memory.
  explicit Database(const std::filesystem::path& file);

  std::vector<Row> Run(const char* statement, std::initializer_list<Argument> arguments = {});
  // For a statement whose rows hold one number each.
  std::vector<int64_t> Numbers(const char* statement, std::initializer_list<Argument> arguments = {});
  // Keeps all that `work` changes, or nothing if it throws.
  void Transact(const std::function<void()>& work);
  // Returns when all that was committed would outlast a power cut.
  void FlushToDisk() { Run("PRAGMA wal_checkpoint(FULL)"); }

 private:
  void Check(int status) const;

  const std::filesystem::path file;
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection;
};

}  // namespace Qel::Serving
