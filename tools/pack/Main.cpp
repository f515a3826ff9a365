// Packs content/served for an asset server: pack --content content --output build/play/content

#include "engine/app/Option.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

// Turns the command line into a PackOptions, hands it to PackIfChanged and logs the report that
// comes back. Mistakes in the content are logged as errors, yet the exit status stays a success;
// an exception, such as the UsageError for a missing folder, ends the process with a failure. A
// call that changed no file logs no summary.
Option content("content", "FOLDER", "the tree that holds served/ and builtin/");
Option output("output", "FOLDER", "where the asset server's files go");
Option platform("platform", "NAME", "the folder that clients of a platform look in");
Option key("content-key", "KEY", "encrypts the catalogues; the home server must tell the same");

PackOptions ReadOptions(std::span<char*> words) {
  Option::Parse(std::vector<std::string>(words.begin(), words.end()));
  if (!content || !output) {
    throw UsageError("pack --content FOLDER --output FOLDER [--platform NAME] [--content-key KEY]");
  }
  // Unlike canonical, weakly_canonical accepts an output folder that doesn't exist yet, as on the
  // first pack.
  PackOptions options{.content = content.Text(), .output = std::filesystem::weakly_canonical(output.Text())};
  options.platform = platform.Text(options.platform);
  options.catalogKey = key.Text(options.catalogKey);
  return options;
}

int Main(std::span<char*> words) {
  const Finally shutdown(&Frame::Shutdown);  // shuts down the services that the bakers have used
  const PackReport report = PackIfChanged(ReadOptions(words));
  for (const std::string& problem : report.problems) Log::Error("content/served/{}", problem);
  if (!report.written.empty() || !report.removed.empty()) {
    Log::Info("packed: {} files written, {} removed, {} baked", report.written.size(), report.removed.size(),
              report.baked.size());
  }
  return EXIT_SUCCESS;
}

}  // namespace
}  // namespace Qel

int main(int count, char** words) {
  try {
    // Drops the program's own name, so that Option::Parse gets the arguments alone.
    return Qel::Main(std::span(words, count).subspan(1));
  } catch (const std::exception&) {
    Qel::Log::Failure("pack");
    return EXIT_FAILURE;
  }
}
