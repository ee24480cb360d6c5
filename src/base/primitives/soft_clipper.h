#pragma once

// Soft clipping: a straight line up to the knee, then a quarter of a sine that reaches 1 at an input of 1, and 1 from
// there on. Line and sine meet with the same slope. Set the knee while nobody clips; Clip() may run on any thread.
class YSoftClipper {
public:
    explicit YSoftClipper(double knee = 0) { SetKnee(knee); }

    void SetKnee(double knee);  // an input level, 0 to 1
    double Clip(double input) const;
    double Gain() const { return gain_; }  // of quiet signals

private:
    double SineSegment(double above_knee) const;

    double knee_, gain_, frequency_, amplitude_;
};
