// Declares what every event carries, DocumentSavingEventArgs and so on, for those who only name it.
#pragma once

namespace Vantrel::Engine {
#define EVENT(Name, ...) struct Name##EventArgs;
#include "runtime/vocabulary/events.inc"
}
namespace Vantrel::Tarsil::DB::Events {
#define EVENT(Name, ...) class Name##EventArgs;
#include "runtime/vocabulary/events.inc"
}
