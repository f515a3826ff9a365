/*
 * Parses arbitrary bytes as a push and hands those that parse to the handler.
 */
#include "online/net/HomePush.h"
#include "proto/home_push.pb.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const google::protobuf::LogSilencer quiet;
  ::Push push;
  if (push.ParseFromArray(data, static_cast<int>(size))) Qel::HomePush().Handle(push);
  return 0;
}
