/*
 * Unpacks a project and flattens its tree into a sorted map, so that a test can compare two
 * projects setting by setting.
 */
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <span>
#include <string>

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"

// All attributes and texts of a project, each by the way to it: "Echo/Speed".
using ProjectSettings = std::map<std::string, std::string>;

inline void CollectSettings(const YXMLItem& item, const std::string& path, ProjectSettings& settings) {
    // An item's own text has the path with the slash at its end, "Echo/", and can't collide with
    // an attribute.
    if (!item.GetText().IsEmpty()) settings[path] = item.GetText().UTF8();
    for (const YAttribute& attribute : item.Attributes()) {
        settings[path + attribute.name.UTF8()] = attribute.value.UTF8();
    }
    std::map<std::string, int> seen;
    for (const auto& inner : item.SubItems()) {
        const std::string name = inner->GetName().UTF8();
        // Two items "Band" become "Band/" and "Band2/"; without the number the second would
        // overwrite the first.
        const int number = ++seen[name];
        CollectSettings(*inner, path + name + (number > 1 ? std::to_string(number) : "") + "/", settings);
    }
}

inline ProjectSettings ReadProjectSettings(std::span<const uint8_t> chunk) {
    YMemoryStream stream;
    stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    YXMLItem project;
    // A failure is reported but doesn't end the function: the fatal form needs one that returns
    // nothing.
    EXPECT_TRUE(project.LoadFromStreamCompressed(stream));
    ProjectSettings settings;
    CollectSettings(project, "", settings);
    return settings;
}
