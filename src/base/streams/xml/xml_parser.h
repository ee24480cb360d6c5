#pragma once

#include "base/streams/xml/xml_item.h"

class YMLReader;

// Reads mark-up, documents as well as the rich text of the user interface, and reports its elements and texts.
//
// It accepts more than XML and knows less: runs of white space are one space, attribute values stand in double quotes
// or are single words, comments and declarations are skipped, CDATA sections are text, and there are the references of
// xml_entities.h only. Whatever breaks these rules throws "Invalid file contents. ...".
class YMLParser : public YObject {
public:
    // True when a callback asked to stop or any mark-up was met.
    bool Parse(const YString& text);
    bool Parse(YStream& stream);  // UTF-8, or the encoding that a declaration names for the lines after it

    // Both return true to stop. An empty element, <a/>, is reported twice: as opening, then as closing.
    // The callback may take the attributes, which are sorted by name.
    virtual bool OnElement(const YString& name, YList<YAttribute>& attributes, bool closing) = 0;
    virtual bool OnText(const YString& text) = 0;

    // One word that is the same again after writing and reading. A question mark in front has a meaning of its own.
    static bool IsName(const YString& text);

    [[noreturn]] static void ThrowInvalidContents(const YString& reason);

private:
    bool Parse(YMLReader& reader);
    void ReadDeclaration(YMLReader& reader);
};
