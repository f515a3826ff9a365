/*
 * Keeps a list of passes, sorted by name, which they join and leave by themselves.
 */
#include "engine/render/RenderPass.h"

#include <algorithm>

namespace Qel {
namespace {

std::vector<const CameraPass*>& Passes() {
  // Created on first use, so passes that are globals in other files can register during static
  // initialisation.
  static std::vector<const CameraPass*> passes;
  return passes;
}

}  // namespace

CameraPass::CameraPass(RenderEvent event, std::string_view name, RenderPass run)
    : event(event), name(name), run(std::move(run)) {
  Passes().insert(std::ranges::upper_bound(Passes(), this->name, {}, &CameraPass::name), this);
}

CameraPass::~CameraPass() { std::erase(Passes(), this); }

const std::vector<const CameraPass*>& CameraPass::All() { return Passes(); }

}  // namespace Qel
