// Gutters and fascias along the edges of roofs, and their types.
#pragma once
#include "interface/DB/edges/HostedSweep.h"

namespace Vantrel::Engine {
// Only the names are needed for the Engine aliases below, so the two engine classes are declared
// and not included, which keeps engine headers out of everything that includes this one.
class FasciaAttr;
class GutterAttr;
}
namespace Vantrel::Tarsil::DB::Architecture {

class FasciaType : public HostedSweepType {
public:
  using Engine = Vantrel::Engine::FasciaAttr;
  using HostedSweepType::HostedSweepType;
};

class GutterType : public HostedSweepType {
public:
  using Engine = Vantrel::Engine::GutterAttr;
  using HostedSweepType::HostedSweepType;
};

// Adds only typed access to its own type; offsets, angle and flips are reached through
// HostedSweep, as for Gutter.
class Fascia : public HostedSweep {
public:
  using HostedSweep::HostedSweep;
  Ref<Architecture::FasciaType> get_FasciaType() const;
  void set_FasciaType(const Ref<Architecture::FasciaType>& fasciaType);
};

class Gutter : public HostedSweep {
public:
  using HostedSweep::HostedSweep;
  Ref<Architecture::GutterType> get_GutterType() const;
  void set_GutterType(const Ref<Architecture::GutterType>& gutterType);
};

}  // namespace Vantrel::Tarsil::DB::Architecture
