#include "tools/homeserver/TableFile.h"

#include <fstream>
#include <iterator>
#include <utility>

#include <fmt/format.h>

#include "engine/base/Json.h"
#include "proto/tables/KeyHash.h"
#include "proto/tables/ParamText.pb.h"

namespace Qel::Serving {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Puts `place` before the message of what `read` throws.
void Within(std::string_view place, const auto& read) {
  try {
    read();
  } catch (const JsonError& error) {
    throw JsonError(fmt::format("{}: {}", place, error.what()));
  }
}

int32_t AsInt32(const Json& value) {
  if (value.IsText()) return KeyHash(value.AsText());
  if (!std::in_range<int32_t>(value.AsInteger())) throw JsonError("the number needs more than 32 bits");
  return static_cast<int32_t>(value.AsInteger());
}

void SetField(Message& row, const std::string& name, const Json& value) {
  const FieldDescriptor* field = row.GetDescriptor()->FindFieldByName(name);
  if (!field) throw JsonError("the table has no such field");
  const auto& reflection = *row.GetReflection();
  switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return reflection.SetInt32(&row, field, AsInt32(value));
    case FieldDescriptor::CPPTYPE_INT64: return reflection.SetInt64(&row, field, value.AsInteger());
    case FieldDescriptor::CPPTYPE_FLOAT: return reflection.SetFloat(&row, field, value.AsFloat());
    case FieldDescriptor::CPPTYPE_BOOL: return reflection.SetBool(&row, field, value.AsBool());
    case FieldDescriptor::CPPTYPE_STRING: return reflection.SetString(&row, field, value.AsText());
    default: throw JsonError("a field of this type can't be read from a file");
  }
}

std::unique_ptr<Message> ReadRows(std::string_view table, const Json& rows) {
  const auto* type =
      google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(fmt::format("{}.Store", table));
  if (!type) throw JsonError("no table has this name");
  std::unique_ptr<Message> store(google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
  int number = 0;
  for (const Json& fields : rows.AsArray()) {
    Message& row = *store->GetReflection()->AddMessage(store.get(), type->FindFieldByName("items"));
    Within(fmt::format("row {}", ++number), [&] {
      for (const auto& [name, value] : fields.AsObject()) Within(name, [&] { SetField(row, name, value); });
    });
  }
  return store;
}

std::unique_ptr<Message> ReadTexts(const Json& texts) {
  auto store = std::make_unique<::ParamText::Store>();
  for (const auto& [key, text] : texts.AsObject()) {
    auto& row = *store->add_items();
    row.set_hashkey(KeyHash(key));
    Within(key, [&] { row.set_text(text.AsText()); });
  }
  return store;
}

}  // namespace

std::unique_ptr<Message> ReadTableFile(const std::filesystem::path& folder, std::string_view name) {
  const std::filesystem::path path = folder / fmt::format("{}.json", name);
  std::ifstream file(path, std::ios::binary);
  if (!file) return nullptr;
  std::unique_ptr<Message> store;
  Within(path.string(), [&] {
    const Json json = Json::Parse(std::string(std::istreambuf_iterator<char>(file), {}));
    store = name.starts_with("Text") ? ReadTexts(json) : ReadRows(name, json);
  });
  return store;
}

}  // namespace Qel::Serving
