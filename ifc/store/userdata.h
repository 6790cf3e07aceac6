// What a program attaches to instances derives from this.
#pragma once

class IfcUserData {
public:
  virtual ~IfcUserData() = default;
};
