#pragma once

// The root of every class that is deleted through a base pointer.
class YObject {
public:
    virtual ~YObject() = default;

protected:
    YObject() = default;
    YObject(const YObject&) = default;
    YObject& operator=(const YObject&) = default;
};
