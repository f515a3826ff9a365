#pragma once

#include "engine/scene/Component.h"
#include "engine/task/Task.h"
#include "ui/framework/web/HtmlBlocks.h"

namespace Qel {

class ScrollView;

// Shows a web page in the interface: headings, texts, tables, links and pictures, without styles and scripts. A link
// opens in the same place.
class WebPage final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void LoadURL(std::string url);
  // Links in the text are relative to `baseUrl`.
  void LoadHTML(std::string_view html, std::string baseUrl);

 private:
  Task<> Fetch(std::string url);
  void Show(std::string_view html, std::string baseUrl);
  void Clear();
  void Add(const HtmlBlock& block);
  std::string Resolved(const std::string& reference) const;

  Ref<ScrollView> scroll;
  Ref<SceneObject> busy;  // shown while a page is on its way
  // The templates of the blocks. Each has its text in itself or in a child "Caption".
  Ref<SceneObject> heading;
  Ref<SceneObject> paragraph;
  Ref<SceneObject> link;
  Ref<SceneObject> row;  // with one cell
  Ref<SceneObject> picture;

  std::string address;  // of the page that is shown
  Task<> fetching;
};

}  // namespace Qel
