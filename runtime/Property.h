// Properties that are read and written as they are, a line for each in the header of their class.
//
// Kept by the object itself; it begins as false:
//   STORED(bool, StopOnError, false);   get_StopOnError(), set_StopOnError(…)
//
// Kept by its engine object; the source says where (interface/core/Property.h):
//   PROPERTY(bool, SharedCoords);
#pragma once

#define STORED(T, Name, ...)                            \
private:                                                \
  T m_##Name = __VA_ARGS__;                             \
                                                        \
public:                                                 \
  const T& get_##Name() const { return m_##Name; }      \
  void set_##Name(const T& value) { m_##Name = value; } \
  static_assert(true)  // takes the semicolon

#define PROPERTY(T, Name) \
  T get_##Name() const;   \
  void set_##Name(const T& value)
