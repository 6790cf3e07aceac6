// Properties that are read and written as they are, a line for each in the header of their class.
//   STORED(bool, StopOnError, false);  the object itself keeps it: get_StopOnError(), set_StopOnError(…); at first
//   false PROPERTY(bool, SharedCoords);      its engine object does: the source says where, see
//   interface/core/Property.h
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
