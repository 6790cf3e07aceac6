#pragma once

class IfcUserData {  // what a program attaches to instances derives from this
public:
  virtual ~IfcUserData() = default;
};
