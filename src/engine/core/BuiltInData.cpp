#include "engine/core/BuiltInData.h"

#include <stdexcept>
#include <string>

#include "base/Json.h"
#include "embedded/toplayer.h"
#include "engine/core/Run.h"
#include "platform/assets/Pack.h"

namespace ravelo {

BuiltInData::BuiltInData() : _documents(Value::map()) {
  std::string problem;
  const auto pack = Pack::read(embedded::toplayer, problem);
  if (!pack) throw std::logic_error("BuiltInData: " + problem);
  for (const auto& document : pack->documents)
    if (document.kind == Pack::DocumentKind::JSON)
      _documents.set(document.name, Json::parse(document.content));
}

Value BuiltInData::get(std::string_view name) {
  return Run::get<BuiltInData>()._documents[name].clone();
}

}  // namespace ravelo
