#pragma once

#include "ui/gui/style.h"
#include "ui/styles/style_tables.h"

// A style that is read from the description in its package: fonts, icons, colours, metrics, and the arithmetic of
// frames and captions. How thick a frame is and how anything is painted is left to the derived class.
//
// Loading changes only the description. Initialize reads it, all or nothing: when that fails, the style goes back to
// the package and description that it last read, and throws.
class YBaseStyle : public YStyle {
public:
    void LoadResources(YStream& package) override;
    void SetResources(std::unique_ptr<YResources> package) override;
    void SaveResources(YStream& package) const override;

    YString GetStylesFolder() const override;
    YStringList ListStyles() const override;

    // "ResizeX", "ResizeY", "ColorScheme", and the main colours: those of that scheme with "SetDefaultColors", else the
    // configuration's own.
    void Load(const YXMLItem& configuration) override;
    void StoreConfiguration(YXMLItem& configuration) const override;
    void Initialize(YWindows* owner) override;

    const YStyleTables& Tables() const { return *tables_; }
    void SetMainColors(const YMainColors& colors);  // like Load, it shows after the next Initialize

    const YAlphaMask& GetIcon(YStdIcon id, const YControl*, YDrawState) override { return tables_->icons[id]; }
    const YBitmap& GetBitmap(YStdBitmap id, const YControl*, YDrawState) override { return tables_->bitmaps[id]; }
    YFont& GetFont(YStdFont id, const YControl* control, YDrawState state) override;
    YCursor& GetCursor(YStdCursor id, const YControl*, YDrawState) override { return tables_->cursors[id]; }
    YColor GetColor(YStdColor id, const YControl* control, YDrawState state) const override;
    YColor AdaptColor(YColor color, const YControl* control, YDrawState state) const override;
    int GetMetric(YStdMetric id) const override { return tables_->metrics[id]; }
    uint8_t GetTextShadowAlpha(const YControl& control) const override;
    int ScaleX(int size) const override { return tables_->zoom.X(size); }
    int ScaleY(int size) const override { return tables_->zoom.Y(size); }

    int InnerToOuter(const YControl& control, bool vertical, int size) const override;
    int OuterToInner(const YControl& control, bool vertical, int size) const override;
    YSize GetOuterSize(const YControl& control, YSize inner, bool content) const override;
    YClientRects ComputeClientRects(const YControl& control) const override;
    YSize GetDefaultInnerSize(const YControl& control) const override;
    YSize GetDefaultSize(const YControl& control) const override;
    YSize GetDefaultLayoutBorder(const YControl& control) const override;
    void CollapseShrink(YControl& control) const override;

    void ApplyCaptionToRect(const YControl& control, YRect& rect) const override;
    bool IsInCaption(const YControl& control, YPoint point) const override;
    YSize GetCaptionSize(const YControl& control) const override;
    YControl* GetCaptionButtonControl(const YCaptionButton&) const override { return nullptr; }

    void PrepareControl(YControl&) override {}
    void ReleaseControl(YControl&) override {}
    bool PreviewMessage(YControl&, const YSystemEvent&) override { return false; }

    virtual bool IsInverted(const YControl& control, YDrawState state) const;  // its face is light
    virtual int GetCaptionHeight(YControlType type, YCaptionType caption, bool frameless) const = 0;
    virtual YSize GetBorderSize(YControlType type, bool content) const = 0;  // of the frame, or what the content keeps

protected:
    // What the style is read from.
    struct Source {
        YString name;  // of the installed style
        std::shared_ptr<const YResources> package;
        std::shared_ptr<const YXMLItem> description;  // the package's, with the user's choices written in
        int color_scheme = 0;
    };

    // For what the derived class reads on top; it may raise the sizes. When it throws, it must have changed nothing.
    virtual void ReadSkins(const YXMLItem& description, const YResources& package, YStyleTables& tables) = 0;
    bool IsInitialized() const { return last_read_.package != nullptr; }

    Source source_;

private:
    const YXMLItem& Description() const;  // throws without a package
    YXMLItem& EditDescription();
    void ApplyColorScheme(const YString& style, YXMLItem& description) const;
    const YControlSizes& SizesOf(const YControl& control) const;
    YSize BorderOf(const YControl& control, bool content = false) const;
    int CaptionHeightOf(const YControl& control) const;

    Source last_read_;
    std::unique_ptr<YStyleTables> tables_ = std::make_unique<YStyleTables>();
};
