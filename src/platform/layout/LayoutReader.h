#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Value.h"
#include "platform/layout/LayoutNode.h"

namespace ravelo {

// Turns the JSON of a layout document into nodes and tells what is wrong with it. A faulty property is left
// out, a faulty node too; the rest stands.
class LayoutReader {
 public:
  using Report = std::function<void(const std::string& path, const std::string& problem)>;
  using SheetSource = std::function<Value(std::string_view name)>;  // of styles that documents share

  // Types beyond the built-in ones may carry any properties.
  LayoutReader(std::function<bool(std::string_view type)> isFurtherType, SheetSource sheets, Report report)
      : _isFurtherType(std::move(isFurtherType)), _sheets(std::move(sheets)), _report(std::move(report)) {}

  LayoutNode read(const Value& document);

 private:
  void readNode(const Value& source, LayoutNode& node, int depth);
  void readChildren(const Value& list, LayoutNode& parent, int depth);
  void readProperty(std::string_view key, const Value& value, LayoutNode& node, std::uint32_t groups);
  // The styles that a node names, the most general first, the node itself last.
  std::vector<Value> layersOf(const Value& source, const std::string& path) const;

  std::function<bool(std::string_view type)> _isFurtherType;
  SheetSource _sheets;
  Report _report;
  Value _styles;
  int _nodes = 0;
};

}  // namespace ravelo
