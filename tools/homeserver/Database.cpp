#include "tools/homeserver/Database.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Qel::Serving {
namespace {

constexpr int PatienceMilliseconds = 1000;  // how long to wait for another process's lock

// SQLite gives its journal files the mode of this one. If the file can't be made, SQLite reports that.
void CreatePrivately(const std::filesystem::path& file) {
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  const int created = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
  if (created >= 0) close(created);
  for (const char* suffix : {"", "-wal", "-shm"}) chmod((file.string() + suffix).c_str(), S_IRUSR | S_IWUSR);
}

int Bind(sqlite3_stmt* statement, int index, const Database::Argument& argument) {
  if (const auto* number = std::get_if<int64_t>(&argument)) return sqlite3_bind_int64(statement, index, *number);
  const auto bytes = std::get<std::string_view>(argument);
  // A null pointer would be bound as NULL.
  return sqlite3_bind_blob64(statement, index, bytes.empty() ? "" : bytes.data(), bytes.size(), SQLITE_STATIC);
}

Database::Row ReadRow(sqlite3_stmt* statement) {
  Database::Row row;
  for (int column = 0; column < sqlite3_column_count(statement); ++column) {
    if (sqlite3_column_type(statement, column) == SQLITE_INTEGER) {
      row.columns.emplace_back(static_cast<int64_t>(sqlite3_column_int64(statement, column)));
    } else {
      const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement, column));
      row.columns.emplace_back(std::string(bytes, bytes + sqlite3_column_bytes(statement, column)));
    }
  }
  return row;
}

}  // namespace

Database::Database(const std::filesystem::path& file) : file(file), connection(nullptr, sqlite3_close) {
  if (!file.empty()) CreatePrivately(file);
  sqlite3* opened = nullptr;
  const int status = sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &opened);
  connection.reset(opened);
  Check(status);
  sqlite3_busy_timeout(opened, PatienceMilliseconds);
  // Every call writes its session. With these settings no call waits for the disk, and a killed server still loses
  // nothing.
  Run("PRAGMA journal_mode = WAL");
  Run("PRAGMA synchronous = NORMAL");
  Run("PRAGMA foreign_keys = ON");
}

std::vector<Database::Row> Database::Run(const char* statement, std::initializer_list<Argument> arguments) {
  sqlite3_stmt* prepared = nullptr;
  Check(sqlite3_prepare_v2(connection.get(), statement, -1, &prepared, nullptr));
  const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> finalizer(prepared, sqlite3_finalize);
  int index = 0;
  for (const Argument& argument : arguments) Check(Bind(prepared, ++index, argument));

  std::vector<Row> rows;
  int status = SQLITE_OK;
  while ((status = sqlite3_step(prepared)) == SQLITE_ROW) rows.push_back(ReadRow(prepared));
  Check(status);
  return rows;
}

std::vector<int64_t> Database::Numbers(const char* statement, std::initializer_list<Argument> arguments) {
  std::vector<int64_t> numbers;
  for (const Row& row : Run(statement, arguments)) numbers.push_back(row.Number(0));
  return numbers;
}

void Database::Transact(const std::function<void()>& work) {
  Run("BEGIN IMMEDIATE");
  try {
    work();
    Run("COMMIT");
  } catch (...) {
    // Some failures have rolled back already.
    if (!sqlite3_get_autocommit(connection.get())) Run("ROLLBACK");
    throw;
  }
}

void Database::Check(int status) const {
  if (status == SQLITE_OK || status == SQLITE_DONE) return;
  const bool isDamaged = status == SQLITE_CORRUPT || status == SQLITE_NOTADB;
  const bool isDiskFull = status == SQLITE_IOERR && sqlite3_system_errno(connection.get()) == ENOSPC;
  throw DatabaseError(fmt::format("the accounts' database {}: {}{}", file.string(), sqlite3_errmsg(connection.get()),
                                  isDamaged    ? ". Restore it from a backup, or move it away to start without accounts"
                                  : isDiskFull ? ". The disk is full"
                                               : ""));
}

}  // namespace Qel::Serving
